import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { CallRecord } from '#core/records/call.ts'
import {
  callOf,
  device,
  later,
  NEXT_CHANCE_MS,
  NO_ANSWER,
  refusal,
  settle,
  state,
} from '../testing/device.ts'

let me: ReturnType<typeof device>
let bobs: CallRecord

beforeEach(() => {
  vi.useFakeTimers()
  me = device()
  bobs = callOf('bobs', 'bob', 'me')
})
afterEach(() => {
  me.stop()
  vi.useRealTimers()
})

describe('without a connection', () => {
  const nextChance = () => vi.advanceTimersByTimeAsync(NEXT_CHANCE_MS)
  const ringing = () => me.hear('call:invite', bobs)

  test.each([
    ['ended', () => me.talk(), () => me.calls.hangUp(), 'reportCallEnded'],
    ['cancelled', () => me.place(), () => me.calls.hangUp(), 'cancelCall'],
    ['declined', ringing, () => me.calls.decline(bobs), 'declineCall'],
  ] as const)(
    'the other side hears as soon as there is one of a call that was %s',
    async (...it) => {
      const [, begin, end, step] = it
      await begin()
      me.client[step].mockRejectedValueOnce(NO_ANSWER).mockRejectedValueOnce(refusal(502))
      await end()
      expect(me.client[step]).toHaveBeenCalledTimes(1)
      await nextChance()
      await me.hear('socket', 'connected')
      await nextChance()
      expect(me.client[step]).toHaveBeenCalledTimes(3)
    },
  )

  const hangUp = () => me.calls.hangUp()
  const lateEnds = [
    ['was lost', () => me.talk(), () => me.calls.endAsLost(), 0, 'reportCallEnded'],
    ['was left half a minute ago', () => me.talk(), hangUp, 30_000, 'reportCallEnded'],
    ['was cancelled half a minute ago', () => me.place(), hangUp, 30_000, 'cancelCall'],
  ] as const
  test.each(lateEnds)(
    'a call that %s may go on with another device, and ends only for the next one',
    async (_, begin, end, urgentMs, step) => {
      await begin()
      me.client[step].mockRejectedValue(NO_ANSWER)
      await end()
      await vi.advanceTimersByTimeAsync(urgentMs)
      me.client[step].mockReset()
      await nextChance()
      await me.hear('socket', 'connected')
      // Coming back fails too, and ends nothing either.
      me.client.acceptCall.mockRejectedValueOnce(NO_ANSWER)
      await me.calls.join({ ...bobs, callId: 'mine', state: 'accepted' }).catch(() => {})
      await nextChance()
      expect(me.client[step]).not.toHaveBeenCalled()
      await me.place()
      expect(me.client[step]).toHaveBeenCalledOnce()
    },
  )

  test.each([
    ['here', () => me.calls.join({ ...me.mine, state: 'accepted' })],
    ['elsewhere', () => me.hear('call:accepted', { ...me.mine, by: 'me' })],
  ])('nothing ends a call any more that was joined again %s', async (_, joinAgain) => {
    await me.talk()
    me.client.reportCallEnded.mockRejectedValueOnce(NO_ANSWER)
    await me.calls.hangUp()
    await joinAgain()
    await nextChance()
    expect(me.client.reportCallEnded).toHaveBeenCalledTimes(1)
  })

  test('the next call waits until the last one is known to be over', async () => {
    await me.talk()
    me.client.reportCallEnded.mockRejectedValueOnce(NO_ANSWER)
    await me.calls.hangUp()
    me.client.inviteCall.mockImplementation(async () => {
      expect(me.client.reportCallEnded).toHaveBeenCalledTimes(2)
      return { call: { ...me.mine, callId: 'next' }, turn: null }
    })
    expect(await me.place()).toMatchObject({ callId: 'next' })
  })

  test('a goodbye that hangs holds up the next call only for a moment', async () => {
    await me.talk()
    me.client.reportCallEnded.mockReturnValue(new Promise(() => {}))
    void me.calls.hangUp()
    me.client.inviteCall.mockRejectedValueOnce(refusal(409, { message: 'Busy' }))
    void me.place()
    await vi.advanceTimersByTimeAsync(6000)
    expect(me.client.inviteCall).toHaveBeenCalledTimes(2)
    // The service still takes this person for busy, and not the other one.
    expect(state()).toMatchObject({ ending: { kind: 'failed' }, outgoing: null })
  })

  test('nobody comes back before the service has heard a goodbye that is on its way', async () => {
    const group = { ...callOf('group', 'bob', 'me', 'eve'), state: 'accepted' }
    await me.calls.join(group)
    const heard = later<void>()
    me.client.reportCallEnded.mockReturnValueOnce(heard.promise)
    void me.calls.hangUp()
    void me.calls.join(group)
    await settle()
    expect(me.client.acceptCall).toHaveBeenCalledTimes(1)
    heard.answer()
    await settle()
    expect(me.client.acceptCall).toHaveBeenCalledTimes(2)
  })

  test.each([
    ['is still gone for the others', false, 2],
    ['ends no call that goes on with another device', true, 0],
  ])('whoever fails to come back %s', async (_, isDisplaced, times) => {
    await me.calls.join({ ...bobs, state: 'accepted' })
    state().setSessionDisplaced(isDisplaced)
    me.client.reportCallEnded.mockRejectedValueOnce(NO_ANSWER)
    await me.calls.hangUp()
    me.client.acceptCall.mockRejectedValueOnce(NO_ANSWER)
    await me.calls.join({ ...bobs, state: 'accepted' }).catch(() => {})
    await nextChance()
    expect(me.client.reportCallEnded).toHaveBeenCalledTimes(times)
  })
})

describe('an invitation that failed, but was heard by the service', () => {
  test.each<[string, unknown, string]>([
    ['without an answer', NO_ANSWER, 'failed'],
    // The browser has sent it twice, and the person is busy with their own call.
    ['with the answer to its repetition', refusal(409, { message: 'Busy' }), 'failed'],
  ])('%s is taken back once the service can be asked', async (_, failure, kind) => {
    me.client.inviteCall.mockRejectedValueOnce(failure)
    me.client.readActiveCall.mockResolvedValue(me.mine)
    await me.place()
    await settle()
    expect(me.client.cancelCall.mock.calls).toEqual([['mine']])
    expect(state()).toMatchObject({ ending: { kind }, outgoing: null })
  })

  test('is taken back in the same moment where the socket has told of it', async () => {
    const invited = later<never>()
    me.client.inviteCall.mockReturnValueOnce(invited.promise)
    me.client.readActiveCall.mockReturnValue(new Promise(() => {}))
    void me.place()
    await me.hear('call:invite', me.mine)
    invited.fail(NO_ANSWER)
    await settle()
    expect(me.client.cancelCall.mock.calls).toEqual([['mine']])
    expect(state()).toMatchObject({ ending: { kind: 'failed' }, outgoing: null })
  })

  test('is taken back also when its owner had cancelled it, and only a later reading succeeds', async () => {
    const invited = later<never>()
    me.client.inviteCall.mockReturnValueOnce(invited.promise)
    me.client.readActiveCall.mockRejectedValueOnce(NO_ANSWER).mockResolvedValue(me.mine)
    const placed = me.place()
    await settle()
    await me.calls.cancelOutgoing()
    invited.fail(NO_ANSWER)
    await placed
    expect([state().ending, state().outgoing]).toEqual([null, null])
    await vi.advanceTimersByTimeAsync(NEXT_CHANCE_MS)
    expect(me.client.cancelCall.mock.calls).toEqual([['mine']])
  })

  test('is taken back in the name of who has signed out since', async () => {
    const invited = later<never>()
    me.client.inviteCall.mockReturnValueOnce(invited.promise)
    me.client.readActiveCall.mockRejectedValueOnce(NO_ANSWER).mockResolvedValue(me.mine)
    const placed = me.place()
    await settle()
    me.stop()
    invited.fail(NO_ANSWER)
    await placed
    await vi.advanceTimersByTimeAsync(NEXT_CHANCE_MS)
    expect(me.client.cancelCall.mock.calls).toEqual([['mine']])
    expect([state().ending, state().outgoing]).toEqual([null, null])
  })

  test.each([
    ["is the other side's", () => me.client.readActiveCall.mockResolvedValue(bobs)],
    ['another device has placed', () => me.client.tellsOfCall.mockResolvedValue(true)],
    ['was there long before', () => vi.setSystemTime(Date.now() + 10 * 60_000)],
  ])('leaves alone the call that %s', async (_, given) => {
    me.client.readActiveCall.mockResolvedValue(me.mine)
    given()
    me.client.inviteCall.mockRejectedValueOnce(NO_ANSWER)
    await me.place()
    await settle()
    expect(me.client.cancelCall).not.toHaveBeenCalled()
  })

  test('leaves alone the call that runs when the abandoned one can no longer ring', async () => {
    me.client.inviteCall.mockRejectedValueOnce(NO_ANSWER)
    me.client.readActiveCall.mockRejectedValue(NO_ANSWER)
    await me.place()
    const abandoned = me.calls.abandonPlacing()
    expect(abandoned).toMatchObject({ conversationId: 'chat-mine', callerId: 'me' })
    await vi.advanceTimersByTimeAsync(10 * 60_000)
    // Its message may be hidden by now, below all that was written during the call.
    me.client.readActiveCall.mockResolvedValue({ ...me.mine, state: 'accepted' })
    await vi.advanceTimersByTimeAsync(NEXT_CHANCE_MS)
    if (abandoned) me.calls.cancelAbandoned(abandoned)
    await settle()
    expect(me.client.cancelCall).not.toHaveBeenCalled()
  })

  test('leaves alone the next one, which is on its way', async () => {
    const invited = later<{ call: CallRecord; turn: null }>()
    me.client.inviteCall.mockRejectedValueOnce(NO_ANSWER).mockReturnValueOnce(invited.promise)
    me.client.readActiveCall.mockRejectedValueOnce(NO_ANSWER).mockRejectedValueOnce(NO_ANSWER)
    await me.place()
    const placed = me.place()
    await settle()
    me.client.readActiveCall.mockResolvedValue(me.mine)
    await vi.advanceTimersByTimeAsync(NEXT_CHANCE_MS)
    invited.answer({ call: me.mine, turn: null })
    await placed
    expect(me.client.cancelCall).not.toHaveBeenCalled()
  })
})
