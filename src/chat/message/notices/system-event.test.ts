import { expect, it } from 'vitest'
import '../../texts.ts'
import { textsIn } from '#core/language/language.ts'
import { parseSystemEvent, systemEventText } from './system-event.ts'

const names: Record<string, string> = { a: 'Ann', b: 'Ben', c: 'Cleo' }

const lineFor = (record: unknown, careDate?: string) =>
  systemEventText(parseSystemEvent(JSON.stringify(record)), textsIn('en', 'chat'), {
    currentUserId: 'b',
    nameFor: (userId) => names[userId],
    careDate,
  })

it.each([
  [{ event: 'member-added', actorId: 'a', targetIds: ['b', 7, 'c'] }, 'Ann added you، Cleo'],
  [{ event: 'member-removed', actorId: 'b', targetIds: ['c'] }, 'You removed Cleo'],
  [{ event: 'member-left', actorId: 'b' }, 'You left the group'],
  [{ event: 'group-created', actorId: 'a', targetIds: 'b' }, 'Ann created the group'],
  [{ event: 'member-added', actorId: 'a', targetIds: [] }, null],
  [{ event: 'member-danced', actorId: 'a' }, null],
  [{ event: 'member-left', actorId: '' }, null],
  [null, null],
])('tells of %j', (record, expected) => {
  expect(lineFor(record)).toBe(expected)
})

it('names the day of a care group when it is known', () => {
  const created = { event: 'care-group-created', actorId: 'a' }
  expect(lineFor(created, '4 May')).toContain('window on 4 May.')
  expect(lineFor(created)).toContain('for the window. ')
  expect(parseSystemEvent('hello')).toBeNull()
})
