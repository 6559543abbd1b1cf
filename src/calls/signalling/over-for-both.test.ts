import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CallRecord } from '#core/records/call.ts'
import { type Chance, createChance } from '#realtime/testing/chance.ts'
import { callOf, device, NO_ANSWER, refusal, state } from '../testing/device.ts'

const { CALL_SEEDS = '100', CALL_SEED } = process.env
const STEPS = 40
const HTTP_TIMEOUT_MS = 20_000
const CALM_MS = 60_000

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Bob, and a service that misses nobody: their call lasts until one of the two ends it. */
function createService({ client, listeners }: ReturnType<typeof device>, { between }: Chance) {
  const network = { isOnline: true, isFaulty: true }
  let call: CallRecord | null = null
  let count = 0

  function become(state: string, event: string, by: string): void {
    const news = { ...call, state, by }
    call = state === 'over' ? null : (news as CallRecord)
    if (network.isOnline) listeners.get(`call:${event}`)?.(news as never)
  }
  function invite(by: string, other: string) {
    if (call) throw refusal(409)
    call = { ...callOf(`${++count}`, by, other), conversationId: 'chat' }
    become('ringing', 'invite', by)
    return { call, turn: null }
  }
  /** Nothing happens to another call than the one that is meant. */
  function answer(by: string, step: 'accept' | 'decline' | 'leave', callId = call?.callId) {
    if (!call || call.callId !== callId) throw refusal(410)
    const isRinging = call.state === 'ringing'
    const isRung = isRinging && call.caller?.uid !== by
    if (step === 'accept' && (isRung || !isRinging)) become('accepted', 'accepted', by)
    if (step === 'decline' && isRung) become('over', 'cancelled', by)
    if (step === 'leave' && !isRung) become('over', isRinging ? 'cancelled' : 'ended', by)
    return { call, turn: null }
  }

  async function exchange<Value>(work: () => Value): Promise<Value> {
    const fault = network.isFaulty ? between(0, 9) : null
    await new Promise((resolve) => setTimeout(resolve, fault === 0 ? HTTP_TIMEOUT_MS : 10))
    if (!network.isOnline || fault === 0 || fault === 1) throw NO_ANSWER
    if (fault === 2) throw refusal(502)
    const result = work()
    if (fault === 3) throw NO_ANSWER
    return result
  }
  const leave = (callId: string) => exchange(() => void answer('me', 'leave', callId))
  client.inviteCall.mockImplementation(() => exchange(() => invite('me', 'bob')))
  client.acceptCall.mockImplementation((id) => exchange(() => answer('me', 'accept', id)))
  client.declineCall.mockImplementation((id) => exchange(() => void answer('me', 'decline', id)))
  client.cancelCall.mockImplementation(leave)
  client.reportCallEnded.mockImplementation(leave)
  client.readActiveCall.mockImplementation(() => exchange(() => call))
  client.fetchPendingCall.mockImplementation(() =>
    exchange(() => (call?.state === 'ringing' ? call : null)),
  )

  return {
    network,
    call: () => call,
    /** In which call the other side believes this person to be. */
    mine: () =>
      call?.state === 'accepted' || call?.caller?.uid === 'me' ? call?.callId : undefined,
    bob(step: 'invite' | 'accept' | 'decline' | 'leave'): void {
      try {
        if (step === 'invite') invite('bob', 'me')
        else answer('bob', step)
      } catch {
        // He comes too late.
      }
    },
  }
}

test.each(
  CALL_SEED ? [Number(CALL_SEED)] : Array.from({ length: Number(CALL_SEEDS) }, (_, index) => index),
)('a call is over for both or for neither, whatever got lost: seed %i', async (seed) => {
  const chance = createChance(seed)
  const me = device()
  const { network, call, mine, bob } = createService(me, chance)
  const quietly = (work: Promise<unknown>) => void work.catch(() => {})
  function connect(isOnline: boolean): void {
    network.isOnline = isOnline
    me.listeners.get('socket')?.((isOnline ? 'connected' : 'disconnected') as never)
  }
  const things = [
    () => quietly(me.place()),
    () => quietly(me.calls.hangUp()),
    () => quietly(me.calls.cancelOutgoing()),
    () => {
      const { incoming } = state()
      if (incoming)
        quietly(chance.between(0, 2) ? me.calls.accept(incoming) : me.calls.decline(incoming))
    },
    () => {
      const running = call()
      if (running?.state === 'accepted' && !state().activeSession) quietly(me.calls.accept(running))
    },
    () => connect(false),
    () => connect(true),
    () => bob('invite'),
    () => bob('accept'),
    () => bob('decline'),
    () => bob('leave'),
  ]
  for (let step = 0; step < STEPS; step++) {
    chance.pick(things)?.()
    await vi.advanceTimersByTimeAsync(chance.pick([0, 5, 15, 100, 1000, 6000, 20_000]) ?? 0)
  }
  network.isFaulty = false
  connect(true)
  await vi.advanceTimersByTimeAsync(CALM_MS)
  // Where the answer to "Accept" was lost, it is up to this person to join.
  const { offer } = me.calls.useOffer.getState()
  const offered = offer?.state === 'accepted' ? offer : undefined
  const own = () => (state().activeSession?.call ?? offered)?.callId
  // What was left long ago may go on with another device, and ends with the next call from this one.
  if (!own() && mine()) {
    quietly(me.place())
    await vi.advanceTimersByTimeAsync(CALM_MS)
  }
  expect(own()).toBe(mine())
  me.stop()
})
