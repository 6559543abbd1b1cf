import { expect, test, vi } from 'vitest'
import { HttpError } from '#core/http/http-client.ts'
import { createWrites, type Viewer } from '#core/writes/create-writes.ts'
import { createPresses } from '#core/writes/testing/press.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { toCareError } from '../api/errors.ts'
import type { CareConnection, CareInvite } from '../api/records.ts'
import { connecting, issuing } from './care-writes.ts'

const refusal = (status: number, code?: string) => new HttpError('no', { status, data: { code } })

const LOST = new HttpError('got no answer')
const GATEWAY = refusal(504)
const SPENT = refusal(404, 'CARE_INVITE_NOT_FOUND')
const EXISTS = refusal(409, 'CARE_CONNECTION_EXISTS')
const UNVERIFIED = refusal(403, 'PRACTITIONER_NOT_VERIFIED')

/** Uses a code. Each read answers with the next list of ids, or fails for null; only "nika…" is of the code. */
function connectingWith(reads: (string[] | null)[]) {
  const writes = createWrites({ clock: createFakeClock(), isOffline: () => false })
  let outcome = ''
  const viewer: Viewer = {
    onSaved() {
      outcome = 'connected'
    },
    onTrouble({ why, failure }) {
      outcome = why === 'refused' ? toCareError(failure).code : why
    },
  }
  writes.watch('code', viewer)
  return async (failure: HttpError) => {
    const write = connecting({
      code: 'K7PQ3XMA',
      carries: 'K7PQ3XMA',
      send: () => Promise.reject(toCareError(failure)),
      async read() {
        const ids = reads.shift()
        if (!ids) throw LOST
        return ids.map((id) => ({ id, kind: 'invite', status: 'active' }) as CareConnection)
      },
      isOfThisCode: ({ id }) => id.startsWith('nika'),
      refresh: async () => undefined,
    })
    await writes.write('code', write, viewer)
    return outcome
  }
}

test.each([
  ['a lost answer', [[], ['nika']], [LOST], ['connected']],
  ['a gateway that gave up', [[], ['nika']], [GATEWAY], ['connected']],
  ['no list before, and a refusal', [null, ['nika']], [SPENT], ['CODE_USED']],
  ['no list before, and a lost answer', [null, ['nika']], [LOST], ['unsure']],
  ['offline for longer', [[], null, ['nika']], [LOST, SPENT], ['unsure', 'connected']],
  ['a lost request', [[], []], [LOST], ['unsure']],
  ['a repetition by the browser', [[], ['nika']], [SPENT], ['connected']],
  ['one that looks for the pair first', [[], ['nika']], [EXISTS], ['connected']],
  ['a connection that stood before', [['nika'], ['nika']], [SPENT], ['CODE_USED']],
  ['a namesake', [['nika'], ['nika', 'nika2']], [LOST], ['connected']],
  ['a repetition, and no look', [[], null], [SPENT], ['CODE_USED']],
  ['somebody else', [[], ['arad']], [SPENT], ['CODE_USED']],
  ['another refusal', [[], ['nika']], [UNVERIFIED], ['PRACTITIONER_NOT_VERIFIED']],
])('only a new connection of this code is its success: %s', async (...row) => {
  const [, reads, failures, outcomes] = row
  const press = connectingWith(reads)
  const seen = []
  for (const failure of failures) seen.push(await press(failure))
  expect(seen).toEqual(outcomes)
})

test('a silent list keeps no code from being made, and lends none to one whose answer is lost', async () => {
  const older = { id: 'older', code: 'K7PQ3XMA' } as CareInvite
  const list = vi.fn(async () => [older])
  list.mockReturnValueOnce(new Promise(() => {}))
  const send = vi.fn(() => Promise.reject(toCareError(LOST)))
  const clock = createFakeClock()
  const press = createPresses(clock)
  const told = press(
    issuing({
      carries: '',
      send,
      openInvites: list,
      isOwn: () => true,
      refresh: async () => undefined,
    }),
  )
  await clock.advance(3000)
  expect(send).toHaveBeenCalledOnce()
  expect(await told).toBe('unsure')
})
