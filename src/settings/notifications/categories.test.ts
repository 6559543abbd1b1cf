import { expect, it } from 'vitest'
import { categorySummary, visibleCategoryRows } from './categories.ts'

const known = { care_tasks: false, care_task_updates: true, clinic: true }
const usual = { rooms: true, clinicSection: false }

it.each([
  ['family', known, usual, 'msgs rooms plan careTasks'],
  ['family', undefined, { ...usual, rooms: false }, 'msgs plan'],
  ['practitioner', {}, usual, 'msgs rooms plan'],
  ['practitioner', known, usual, 'msgs rooms plan careTaskUpdates'],
  ['practitioner', { clinic: true }, { ...usual, clinicSection: true }, 'msgs rooms plan clinic'],
] as const)('offers a %s with %o and %o: %s', (home, categories, offered, keys) => {
  const rows = visibleCategoryRows(home, categories, offered)
  expect(rows.map(({ key }) => key).join(' ')).toBe(keys)
})

it.each([
  [undefined, 'unknown'],
  [null, 'on'],
  [{ rooms: false, care_task_updates: false }, 'on'],
  [{ chat: false }, 'some'],
  [{ chat: false, general_reminders: false, rooms: true }, 'off'],
])('sums up only the rows that are shown: %o is %s', (categories, summary) => {
  const rows = visibleCategoryRows('family', categories, { ...usual, rooms: false })
  expect(categorySummary(rows, categories)).toBe(summary)
})
