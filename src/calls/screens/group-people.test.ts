import { expect, test } from 'vitest'
import { otherPeople, videoGrid } from './group-people.ts'

test('who is there comes first, who declined stays, and who is no longer rung goes', () => {
  const recipients = ['me', 'rung', 'declined', 'late', 'left', 'silent']
  const call = { callId: 'c', roomId: 'r', caller: { uid: 'caller' }, recipients }
  const present = ['late', 'caller'].map(
    (id) => ({ id, userId: id, name: id, role: 'listener', isMuted: false }) as const,
  )
  const answers = { declined: ['declined', 'late'], gone: ['left', 'silent', 'caller'] }
  expect(otherPeople(call, 'me', present, answers).map((it) => `${it.userId} ${it.state}`)).toEqual(
    ['late joined', 'caller joined', 'rung ringing', 'declined declined'],
  )
})

test.each([
  [1, 1, 320],
  [2, 2, 650],
  [4, 2, 490],
  [5, 3, 740],
  [10, 4, 990],
  [30, 4, 990],
])('%i tiles stand in %i columns, %i px wide at most', (tiles, columns, maxWidth) => {
  expect(videoGrid(tiles)).toMatchObject({ columns, maxWidth })
})
