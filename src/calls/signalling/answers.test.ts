import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { CallRecord } from '#core/records/call.ts'
import { callOf, device, later, NO_ANSWER, refusal, settle, state } from '../testing/device.ts'

let me: ReturnType<typeof device>
let bobs: CallRecord
const hearAnswer = (call: CallRecord) =>
  me.hear('call:accepted', { ...call, state: 'accepted', by: 'me' })

beforeEach(() => {
  vi.useFakeTimers()
  me = device()
  bobs = callOf('bobs', 'bob', 'me')
})
afterEach(() => {
  me.stop()
  vi.useRealTimers()
})

test.each<[string, () => Promise<unknown>, () => CallRecord]>([
  ['answered', () => me.calls.accept(bobs).then(() => hearAnswer(bobs)), () => bobs],
  ['placed', () => me.talk(), () => me.mine],
])('a call that was %s here goes on with the device that answers next', async (_, begin, call) => {
  await begin()
  await vi.advanceTimersByTimeAsync(3000)
  expect(state().activeSession?.call.callId).toBe(call().callId)
  await hearAnswer(call())
  expect(state()).toMatchObject({ activeSession: null, ending: null })
  expect(me.say.answeredElsewhere.mock.calls).toEqual([[call().callId]])
  expect(me.client.reportCallEnded).not.toHaveBeenCalled()
})

test('of two devices that answer in the same moment, the later one stays in the call', async () => {
  const accepted = later<{ call: CallRecord; turn: null }>()
  me.client.acceptCall.mockReturnValue(accepted.promise)
  void me.calls.accept(bobs)
  await settle()
  await hearAnswer(bobs)
  accepted.answer({ call: bobs, turn: null })
  await settle()
  await hearAnswer(bobs)
  expect(state().activeSession?.call.callId).toBe('bobs')
})

test('an answer that was reported during a gap is not awaited for ever', async () => {
  await me.calls.accept(bobs)
  await vi.advanceTimersByTimeAsync(3000)
  me.client.readActiveCall.mockResolvedValue({ ...bobs, state: 'accepted' })
  await me.hear('socket', 'connected')
  await hearAnswer(bobs)
  expect(state().activeSession).toBeNull()
})

test('whoever placed a call returns to it with an answer, or without where none is taken', async () => {
  me.client.acceptCall.mockRejectedValue(refusal(403))
  await me.calls.join({ ...me.mine, state: 'accepted' })
  expect(me.client.acceptCall.mock.calls).toEqual([['mine']])
  expect(state().activeSession).toMatchObject({ call: { callId: 'mine' }, role: 'caller' })
})

test.each([
  [
    'after',
    'ringing',
    () => me.hear('call:accepted', { ...me.mine, state: 'accepted', by: 'bob' }),
  ],
  ['before', 'accepted', settle],
])('an own call that was answered %s it came here is answered here too', async (_, is, then) => {
  me.client.readActiveCall.mockResolvedValue({ ...me.mine, state: is })
  await me.calls.join(me.mine)
  await then()
  expect(me.client.acceptCall.mock.calls).toEqual([['mine']])
  await hearAnswer(me.mine)
  expect(state().activeSession?.call.callId).toBe('mine')
})

test('the report of an answer takes back no goodbye that came after it', async () => {
  await me.calls.accept(bobs)
  me.client.reportCallEnded.mockRejectedValueOnce(refusal(502))
  await me.calls.hangUp()
  await hearAnswer(bobs)
  await me.hear('socket', 'connected')
  expect(me.client.reportCallEnded).toHaveBeenCalledTimes(2)
})

test.each([
  ['known to be gone', () => me.client.readActiveCall.mockResolvedValue(null), 'mine'],
  ['refused', () => me.client.readActiveCall.mockResolvedValue(bobs), undefined],
])('an answer to a call that is %s is not passed over in silence', async (_, given, goesOn) => {
  await me.talk()
  await me.hear('call:invite', bobs)
  given()
  me.client.acceptCall.mockRejectedValue(refusal(410))
  await me.calls.accept(bobs)
  expect(state()).toMatchObject({ incoming: null, ending: null })
  expect(state().activeSession?.call.callId).toBe(goesOn)
  expect(me.say.isOver).toHaveBeenCalledTimes(1)
})

test('whoever got no answer while the caller gave up hears that the call is over', async () => {
  await me.hear('call:invite', bobs)
  const answer = later<never>()
  me.client.acceptCall.mockReturnValueOnce(answer.promise)
  const accepted = me.calls.accept(bobs)
  await me.hear('call:cancelled', { ...bobs, state: 'cancelled' })
  answer.fail(NO_ANSWER)
  await accepted
  expect(me.say.isOver).toHaveBeenCalledTimes(1)
  expect(me.say.connectionProblem).not.toHaveBeenCalled()
})

test('a call whose acceptance may have counted is offered while it runs, and entered by nobody else', async () => {
  const running = { ...bobs, state: 'accepted' }
  const offered = () => me.calls.useOffer.getState().offer
  await me.hear('call:invite', bobs)
  me.client.acceptCall.mockRejectedValueOnce(NO_ANSWER)
  me.client.readActiveCall.mockRejectedValueOnce(NO_ANSWER).mockResolvedValue(running)
  await me.calls.accept(bobs)
  expect(offered()?.state).toBe('ringing')
  await me.hear('socket', 'connected')
  expect([offered(), state().activeSession]).toEqual([running, null])
  await me.hear('call:ended', { ...bobs, state: 'ended' })
  expect(offered()).toBeNull()
})

test('what another device has answered since is no longer offered: to refuse it would end it there', async () => {
  me.client.acceptCall.mockRejectedValueOnce(NO_ANSWER)
  me.client.readActiveCall.mockResolvedValue({ ...bobs, state: 'accepted' })
  await me.calls.accept(bobs)
  await hearAnswer(bobs)
  await vi.advanceTimersByTimeAsync(3000)
  expect(me.calls.useOffer.getState().offer).not.toBeNull()
  await hearAnswer(bobs)
  expect(me.calls.useOffer.getState().offer).toBeNull()
})

test('an answer waits no longer for a silent service than whoever rings', async () => {
  await me.talk()
  await me.hear('call:invite', bobs)
  me.client.readActiveCall.mockReturnValue(new Promise(() => {}))
  void me.calls.accept(bobs)
  await vi.advanceTimersByTimeAsync(3000)
  expect(state().activeSession?.call.callId).toBe('bobs')
})
