import { expect, test, vi } from 'vitest'
import { CareError } from '../api/errors.ts'
import type { CareConnection } from '../api/records.ts'
import { prepareConnecting } from './connecting.ts'

const person = vi.hoisted(() => ({ id: 1 }))
vi.mock('#core/session/same-person.ts', () => ({
  samePersonCheck() {
    const { id } = person
    return () => person.id === id
  },
}))

const LOST = new CareError('OFFLINE')
const GATEWAY = new CareError('UNKNOWN', 504)
const SPENT = new CareError('CARE_INVITE_NOT_FOUND', 404)

/** Each read answers with the next list of ids, or for null fails. Only "nika…" is of the code. */
function connectingWith(reads: (string[] | null)[]) {
  const read = async () => {
    const ids = reads.shift()
    if (!ids) throw LOST
    return ids.map((id) => ({ id, status: 'active' }) as CareConnection)
  }
  const connect = prepareConnecting(read, ({ id }) => id.startsWith('nika'))
  return (failure: CareError) =>
    connect(() => Promise.reject(failure)).then(
      () => 'connected',
      ({ code }: CareError) => code,
    )
}

test.each([
  ['a lost answer', [[], ['nika']], [LOST], ['connected']],
  ['a gateway that gave up', [[], ['nika']], [GATEWAY], ['connected']],
  ['a first read that failed', [null, [], ['nika']], [LOST], ['connected']],
  ['offline for longer', [[], null, ['nika']], [LOST, SPENT], ['OFFLINE', 'connected']],
  ['a lost request', [[], []], [LOST], ['OFFLINE']],
  ['a connection that stood before', [['nika'], ['nika']], [LOST], ['OFFLINE']],
  ['a namesake', [['nika'], ['nika', 'nika2']], [LOST], ['connected']],
  ['somebody else', [[], ['arad']], [LOST], ['OFFLINE']],
  ['nothing to compare with', [null, null, ['nika']], [LOST], ['OFFLINE']],
  ['a plain refusal', [[], ['nika']], [SPENT], ['CARE_INVITE_NOT_FOUND']],
])('only a new connection turns doubt into success: %s', async (_, reads, failures, outcomes) => {
  const press = connectingWith(reads)
  const seen = []
  for (const failure of failures) seen.push(await press(failure))
  expect(seen).toEqual(outcomes)
})

test('a code is not used in the name of whoever signs in next', async () => {
  const connect = prepareConnecting(async () => [], Boolean)
  const send = vi.fn()
  const attempt = connect(send)
  person.id++
  await expect(attempt).rejects.toThrow()
  expect(send).not.toHaveBeenCalled()
})
