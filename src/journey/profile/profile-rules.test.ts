import { expect, test } from 'vitest'
import { normaliseMedicationStatus, normaliseOverview } from '#account/child/normalise.ts'
import { coverageOf, viewInForce } from './profile-rules.ts'

const sections = [
  { key: 'calms', itemCount: 2 },
  { key: 'likes', itemCount: 2, answered: false },
  { key: 'bothers', itemCount: 0, answered: true },
  { key: 'watch_out', itemCount: 0 },
  { key: 'medication', itemCount: 0 },
]
const takesNone = normaliseMedicationStatus({ takesMedication: false })

test.each([
  ['the count of the service holds', { sectionsAnswered: 0 }, takesNone, 0],
  ['taking no medication is an answer', {}, takesNone, 3],
  ['an unknown status is none', {}, undefined, 2],
])('coverage: %s', (_, counted, status, filled) => {
  const overview = normaliseOverview({ sections, coverage: { sectionsTotal: 9, ...counted } })
  expect(coverageOf(overview, status)).toEqual({ filled, total: 9 })
})

test.each([
  ['', 'skills', 'growth'],
  ['', 'lumeth', null],
  ['section=calms', 'skills', null],
  ['section=calms&view=carer', null, 'carer'],
  ['view=therapists', 'skills', 'therapists'],
  ['view=therapists', 'lumeth', null],
  ['view=care-history', 'lumeth', 'care-history'],
  ['view=care-history', 'skills', null],
])('on the today tab "%s" with only %s switched on shows the view %s', (search, feature, view) => {
  const on = { skills: () => feature === 'skills', lumeth: () => feature === 'lumeth' }
  expect(viewInForce(new URLSearchParams(search), 'growth', on)).toBe(view)
})
