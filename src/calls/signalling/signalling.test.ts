import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { HttpError } from '#core/http/http-client.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { systemClock } from '#core/page/clock.ts'
import type { CallRecord } from '#core/records/call.ts'
import { parseCallChip } from '#lib/messages/call-chip.ts'
import type { CallPage } from './call-page.ts'
import { createCallSignalling } from './signalling.ts'

const RING_MS = 45_000
const NEXT_CHANCE_MS = 5000
const state = useCallStore.getState
const settle = () => vi.advanceTimersByTimeAsync(0)
const refusal = (status: number, data = {}) => new HttpError('refused', { status, data })
const NO_ANSWER = new HttpError('no answer')

function callOf(callId: string, caller: string, ...recipients: string[]): CallRecord {
  return {
    callId,
    roomId: `room-${callId}`,
    conversationId: `chat-${callId}`,
    conversationType: recipients.length > 1 ? 'group' : 'direct',
    kind: 'audio',
    caller: { uid: caller, name: caller },
    recipients,
    expiresAt: new Date(Date.now() + RING_MS).toISOString(),
    state: 'ringing',
  }
}

function later<Value>() {
  let answer: (value: Value) => void = () => {}
  let fail: (reason: unknown) => void = () => {}
  const promise = new Promise<Value>((resolve, reject) => {
    answer = resolve
    fail = reject
  })
  return { promise, answer, fail }
}

function device() {
  const listeners = new Map<string, (payload: never) => void>()
  const on = (name: string, listener: (payload: never) => void) => {
    listeners.set(name, listener)
    return () => void listeners.delete(name)
  }
  const mine = callOf('mine', 'me', 'bob')
  const messages = new Map<string, string>()
  let isRinging = false
  type Client = CallPage['client']
  const client = {
    inviteCall: vi.fn<Client['inviteCall']>(async () => ({ call: mine, turn: null })),
    acceptCall: vi.fn<Client['acceptCall']>(async () => ({ call: null, turn: { urls: 'turn:a' } })),
    declineCall: vi.fn(async () => {}),
    cancelCall: vi.fn(async () => {}),
    reportCallEnded: vi.fn(async () => {}),
    fetchPendingCall: vi.fn<Client['fetchPendingCall']>(async () => null),
    readActiveCall: vi.fn<Client['readActiveCall']>(async () => null),
  }
  const page = {
    clock: systemClock,
    store: useCallStore,
    userId: () => 'me',
    socket: { onEvent: on, onStateChange: (it) => on('socket', it), isConnected: () => false },
    roomSocket: { onStateChange: (it) => on('roomSocket', it) },
    onWake: (it) => on('wake', it),
    client,
    waysOut: () => client,
    nextChance: () => () => new Promise((resolve) => setTimeout(resolve, NEXT_CHANCE_MS)),
    chat: {
      newMessageId: () => `m${messages.size}`,
      append: async ({ messageId, body }) => messages.set(messageId, body),
      editMessage: async (_, id, body) => messages.has(id) && messages.set(id, body),
      isMuted: vi.fn(async () => false),
      tellsOfCall: vi.fn(async () => false),
    },
    startRingtone() {
      isRinging = true
    },
    stopRingtone() {
      isRinging = false
    },
    invalidateActiveCall: vi.fn(),
    setRelay: vi.fn(),
    fetchRelay: vi.fn(async () => {}),
    endOtherSessions: vi.fn(),
    say: { answeredElsewhere: vi.fn(), connectionProblem: vi.fn(), notPlaced: vi.fn() },
  } satisfies CallPage
  const calls = createCallSignalling(page)
  const hear = (name: string, payload?: unknown) => {
    listeners.get(name)?.(payload as never)
    return settle()
  }
  const place = () =>
    calls.place({ conversationId: 'chat-mine', kind: 'audio', callerId: 'me', callerName: 'Me' })
  return {
    ...page,
    calls,
    stop: calls.start(),
    listeners,
    mine,
    hear,
    place,
    isRinging: () => isRinging,
    outcomes: () => [...messages.values()].map((body) => parseCallChip(body)?.outcome),
    async talk() {
      await place()
      await hear('call:accepted', { ...mine, state: 'accepted', by: 'bob' })
      state().markSessionConnected()
    },
  }
}

let me: ReturnType<typeof device>
let bobs: CallRecord
let groups: CallRecord

beforeEach(() => {
  vi.useFakeTimers()
  me = device()
  bobs = callOf('bobs', 'bob', 'me')
  groups = callOf('groups', 'ann', 'me', 'bob')
})
afterEach(() => {
  me.stop()
  vi.useRealTimers()
})

describe('a call that rings', () => {
  test('rings until its time is up, and not at all without any', async () => {
    await me.hear('call:invite', { ...bobs, expiresAt: undefined })
    await me.hear('call:invite', { ...bobs, callId: 7 })
    await me.hear('call:invite', callOf('others', 'bob', 'ann'))
    expect(state()).toMatchObject({ incoming: null, outgoing: null })
    await me.hear('call:invite', bobs)
    expect(me.invalidateActiveCall).toHaveBeenCalledWith('chat-bobs')
    await vi.advanceTimersByTimeAsync(RING_MS - 1)
    expect(me.isRinging()).toBe(true)
    await vi.advanceTimersByTimeAsync(1)
    expect([state().incoming, me.isRinging()]).toEqual([null, false])
  })

  test('shows without a sound in a muted conversation', async () => {
    me.chat.isMuted.mockResolvedValue(true)
    await me.hear('call:invite', bobs)
    expect([state().incoming?.callId, me.isRinging()]).toEqual(['bobs', false])
  })

  test.each([
    ['call:accepted', { by: 'bob' }, true],
    ['call:accepted', { by: 'me' }, false],
    ['call:declined', { by: 'bob' }, true],
    ['call:declined', { by: 'me' }, false],
    ['call:declined', { by: 'bob', state: 'declined' }, false],
    ['call:no-answer', { recipients_no_answer: ['bob'] }, true],
    ['call:no-answer', { recipients_no_answer: ['me'] }, false],
    ['call:cancelled', {}, false],
    ['call:timeout', { state: 'timeout' }, false],
    ['call:ended', {}, false],
  ])('after %s %j of a group: %s; any other call rings on', async (event, extra, ringsOn) => {
    await me.hear('call:invite', groups)
    await me.hear(event, { ...groups, ...extra })
    expect([state().incoming !== null, me.isRinging()]).toEqual([ringsOn, ringsOn])
    await me.hear('call:invite', bobs)
    await me.hear(event, { ...groups, ...extra })
    expect([state().incoming?.callId, me.isRinging()]).toEqual(['bobs', true])
  })

  test('keeps what the others said before it was answered here', async () => {
    await me.hear('call:declined', { ...groups, by: 'bob' })
    await me.hear('call:no-answer', { ...groups, recipients_no_answer: ['cy'] })
    expect(me.calls.useReplies.getState().replies).toEqual([
      { callId: 'groups', userId: 'bob', kind: 'declined' },
      { callId: 'groups', userId: 'cy', kind: 'unanswered' },
    ])
  })

  test('stops at an end that names no call', async () => {
    await me.hear('call:invite', bobs)
    await me.hear('call:ended', { callId: 'another' })
    expect(me.isRinging()).toBe(true)
    await me.hear('call:ended', {})
    expect(me.isRinging()).toBe(false)
  })

  test('says that it was answered elsewhere only on the devices that did not answer', async () => {
    await me.hear('call:invite', bobs)
    await me.hear('call:accepted', { ...bobs, by: 'me' })
    await me.hear('call:invite', groups)
    await me.calls.accept(groups)
    await me.hear('call:accepted', { ...groups, by: 'me' })
    expect(me.say.answeredElsewhere.mock.calls).toEqual([['bobs']])
    expect(state().activeSession).toMatchObject({ call: { callId: 'groups' }, role: 'callee' })
    expect(me.setRelay).toHaveBeenCalledWith({ urls: 'turn:a' })
    expect(me.fetchRelay).not.toHaveBeenCalled()
  })

  test('asks for a relay where its own caller comes back to it', async () => {
    await me.calls.join({ ...me.mine, state: 'accepted' })
    expect(me.fetchRelay).toHaveBeenCalledTimes(1)
    expect(state().activeSession).toMatchObject({ call: { callId: 'mine' }, role: 'caller' })
  })

  test('is found after a gap, kept through a failed reading, and dropped when it has gone', async () => {
    me.client.fetchPendingCall.mockResolvedValueOnce(bobs).mockRejectedValueOnce(NO_ANSWER)
    await me.hear('socket', 'connected')
    await me.hear('wake')
    expect(me.isRinging()).toBe(true)
    await me.hear('wake')
    expect(me.isRinging()).toBe(false)
  })

  test('is neither brought back nor dropped by a reading that is older than the news', async () => {
    const [first, second] = [later<CallRecord | null>(), later<CallRecord | null>()]
    me.client.fetchPendingCall
      .mockReturnValueOnce(first.promise)
      .mockReturnValueOnce(second.promise)
    await me.hear('call:invite', groups)
    await me.hear('wake')
    await me.hear('wake')
    await me.calls.decline(groups)
    await me.hear('call:invite', bobs)
    first.answer(groups)
    second.answer(null)
    await settle()
    expect(state().incoming?.callId).toBe('bobs')
  })

  test.each([
    [NO_ANSWER, true],
    [refusal(503), true],
    [refusal(410), false],
  ])('after an acceptance that fails (%#), rings again: %s', async (failure, again) => {
    me.client.acceptCall.mockRejectedValue(failure)
    me.client.fetchPendingCall.mockResolvedValue(bobs)
    await me.hear('call:invite', bobs)
    await me.calls.accept(bobs)
    expect([me.isRinging(), state().activeSession]).toEqual([again, null])
    expect(me.say.connectionProblem).toHaveBeenCalledTimes(Number(again))
  })

  test('that ends before the acceptance is answered leaves no session open', async () => {
    const accepted = later<{ call: CallRecord; turn: null }>()
    me.client.acceptCall.mockReturnValue(accepted.promise)
    void me.calls.accept(bobs)
    await me.hear('call:ended', bobs)
    accepted.answer({ call: bobs, turn: null })
    await settle()
    expect(state()).toMatchObject({ activeSession: null, ending: { kind: 'endedByOther' } })
  })

  test('ends the running call before it is accepted', async () => {
    await me.talk()
    me.client.acceptCall.mockImplementation(async () => {
      expect(me.client.reportCallEnded).toHaveBeenCalledWith('mine')
      return { call: groups, turn: null }
    })
    await me.calls.accept(groups)
    await me.hear('call:ended', me.mine)
    expect(state()).toMatchObject({ activeSession: { call: groups }, ending: null })
  })
})

describe('a call that is placed', () => {
  test.each([
    ['call:declined', 'declined', 'declined', 'declined'],
    ['call:timeout', 'timeout', 'noanswer', 'missed'],
    ['call:cancelled', 'cancelled', 'endedByMe', 'cancelled'],
  ])('ends at %s, but not at that of an earlier call', async (event, callState, kind, outcome) => {
    await me.place()
    await me.hear(event, { ...me.mine, callId: 'earlier', state: callState })
    expect(state()).toMatchObject({ outgoing: { state: 'ringing' }, ending: null })
    await me.hear(event, { ...me.mine, state: callState })
    expect(state()).toMatchObject({ activeSession: null, ending: { kind, peerUid: 'bob' } })
    expect(me.outcomes()).toEqual([outcome])
    await vi.advanceTimersByTimeAsync(5000)
    expect(state().outgoing).toBeNull()
  })

  test('gets its last word in the chat however long it lasts', async () => {
    await me.talk()
    await vi.advanceTimersByTimeAsync(60_000)
    expect(state().outgoing).toBeNull()
    await me.calls.hangUp()
    await me.hear('call:ended', me.mine)
    expect(state().ending).toMatchObject({ kind: 'endedByMe', durationMs: 60_000 })
    expect(me.outcomes()).toEqual(['ended'])
    expect(me.client.cancelCall).not.toHaveBeenCalled()
  })

  test('goes on when it is left on a device from which it has moved', async () => {
    await me.talk()
    state().setSessionDisplaced(true)
    await me.calls.hangUp()
    expect(state()).toMatchObject({ activeSession: null, ending: { kind: 'left' } })
    expect(me.client.reportCallEnded).not.toHaveBeenCalled()
    await me.hear('call:ended', me.mine)
    expect(me.outcomes()).toEqual(['ended'])
  })

  test('is cancelled while it rings, and ended if it was answered in that moment', async () => {
    me.client.cancelCall.mockRejectedValue(refusal(409))
    await me.place()
    await me.calls.hangUp()
    expect(me.client.cancelCall).toHaveBeenCalledWith('mine')
    expect(me.client.reportCallEnded).toHaveBeenCalledWith('mine')
    me.calls.show(me.mine, 'caller')
    expect(state().activeSession).toBeNull()
  })

  test('does not go ahead when it was cancelled before the service answered', async () => {
    const invited = later<{ call: CallRecord; turn: null }>()
    me.client.inviteCall.mockReturnValue(invited.promise)
    const placed = me.place()
    await settle()
    expect(await me.place()).toBeNull()
    await me.calls.cancelOutgoing()
    invited.answer({ call: me.mine, turn: null })
    expect([await placed, state().activeSession]).toEqual([null, null])
    expect(me.client.inviteCall).toHaveBeenCalledOnce()
    expect(me.client.cancelCall).toHaveBeenCalledWith('mine')
  })

  test('is declined even when that is heard before the service answers', async () => {
    me.client.inviteCall.mockImplementation(async () => {
      await me.hear('call:declined', { ...me.mine, state: 'declined' })
      return { call: me.mine, turn: null }
    })
    await me.place()
    await settle()
    expect(state()).toMatchObject({ activeSession: null, ending: { kind: 'declined' } })
    expect(me.outcomes()).toEqual(['declined'])
  })

  test.each([
    [refusal(409, { message: 'Busy' }), 'busy', 'Busy'],
    [refusal(403, { message: 'Blocked' }), undefined, 'Blocked'],
    [refusal(502), 'failed', undefined],
    [NO_ANSWER, 'failed', undefined],
  ])('says why it could not be (%#)', async (failure, kind, reason) => {
    me.client.inviteCall.mockRejectedValue(failure)
    expect(await me.place()).toBeNull()
    expect(state().ending?.kind).toBe(kind)
    expect(state().outgoing).toEqual({ call: null, state: 'failed', error: reason })
    expect(me.say.notPlaced).toHaveBeenCalledWith(reason)
  })

  test('gives way to the call that the other side placed in the same moment', async () => {
    me.client.inviteCall.mockImplementation(async () => {
      await me.hear('call:invite', { ...bobs, conversationId: 'chat-mine' })
      throw refusal(409)
    })
    await me.place()
    expect(state()).toMatchObject({ incoming: { callId: 'bobs' }, outgoing: null, ending: null })
    expect(me.say.notPlaced).not.toHaveBeenCalled()
  })

  test('does not end a call that was answered while the service took its time', async () => {
    const invited = later<{ call: CallRecord; turn: null }>()
    me.client.inviteCall.mockReturnValue(invited.promise)
    const placed = me.place()
    await settle()
    await me.calls.accept(groups)
    invited.answer({ call: me.mine, turn: null })
    await placed
    expect(state()).toMatchObject({ activeSession: { call: groups }, outgoing: null })
    expect(me.client.cancelCall).toHaveBeenCalledWith('mine')
  })

  test('does not ring on at the other side when only the answer of the service was lost', async () => {
    me.client.inviteCall.mockImplementation(async () => {
      await me.hear('call:invite', me.mine)
      throw NO_ANSWER
    })
    await me.place()
    expect(me.client.cancelCall).toHaveBeenCalledWith('mine')
    expect(state()).toMatchObject({ outgoing: { state: 'failed' }, ending: { kind: 'failed' } })
  })

  test('does not ring for ever when its invitation is heard after its end', async () => {
    await me.hear('call:cancelled', me.mine)
    await me.hear('call:invite', me.mine)
    expect(state().outgoing).toBeNull()
  })

  test("shows on the caller's other device, which leaves the chat alone", async () => {
    await me.hear('call:invite', me.mine)
    expect(state()).toMatchObject({ outgoing: { state: 'ringing' }, activeSession: null })
    await me.calls.cancelOutgoing()
    await me.hear('call:cancelled', me.mine)
    expect([state().outgoing?.state, me.outcomes()]).toEqual(['cancelled', []])
  })
})

describe('after a gap in the connection', () => {
  test.each(['socket', 'roomSocket'])('of the %s, only an answer ends the call', async (socket) => {
    await me.talk()
    const upgraded = { ...me.mine, state: 'accepted', kind: 'video' } as const
    me.client.readActiveCall.mockRejectedValueOnce(NO_ANSWER).mockResolvedValueOnce(upgraded)
    await me.hear(socket, 'connected')
    await me.hear(socket, 'connected')
    expect(state().activeSession?.call.kind).toBe('video')
    await me.hear(socket, 'connected')
    expect(state()).toMatchObject({ activeSession: null, ending: { kind: 'endedByOther' } })
    expect(me.outcomes()).toEqual(['ended'])
  })

  test('a call that rang out meanwhile was not answered', async () => {
    await me.place()
    await me.hear('socket', 'connected')
    expect([state().ending?.kind, me.outcomes()]).toEqual(['noanswer', ['missed']])
  })

  test('the chat learns of the end of a call that was lost', async () => {
    await me.talk()
    me.calls.endAsLost()
    await vi.advanceTimersByTimeAsync(10_000)
    await me.hear('socket', 'connected')
    expect([state().ending?.kind, me.outcomes()]).toEqual(['lost', ['ended']])
  })
})

describe('without a connection', () => {
  const nextChance = () => vi.advanceTimersByTimeAsync(NEXT_CHANCE_MS)
  const ringing = () => me.hear('call:invite', bobs)

  test.each([
    ['ended', () => me.talk(), () => me.calls.hangUp(), 'reportCallEnded'],
    ['lost', () => me.talk(), () => me.calls.endAsLost(), 'reportCallEnded'],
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
    expect(state()).toMatchObject({ ending: { kind }, outgoing: { error: undefined } })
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

  test.each([
    ["is the other side's", () => me.client.readActiveCall.mockResolvedValue(bobs)],
    ['another device has placed', () => me.chat.tellsOfCall.mockResolvedValue(true)],
  ])('leaves alone the call that %s', async (_, given) => {
    me.client.readActiveCall.mockResolvedValue(me.mine)
    given()
    me.client.inviteCall.mockRejectedValueOnce(NO_ANSWER)
    await me.place()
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

test('stopping hangs up, and what answers later opens nothing', async () => {
  await me.talk()
  await me.hear('call:invite', bobs)
  me.stop()
  expect(me.client.reportCallEnded).toHaveBeenCalledWith('mine')
  expect([me.listeners.size, vi.getTimerCount(), me.isRinging()]).toEqual([0, 0, false])

  me = device()
  const answer = later<{ call: CallRecord; turn: null }>()
  me.client.acceptCall.mockReturnValue(answer.promise)
  me.client.inviteCall.mockReturnValue(answer.promise)
  const work = [me.calls.accept(bobs), me.place()]
  await settle()
  me.stop()
  answer.answer({ call: bobs, turn: null })
  await Promise.all(work)
  expect(state()).toMatchObject({ activeSession: null, outgoing: null, ending: null })
  expect(me.client.reportCallEnded).toHaveBeenCalledWith('bobs')
  expect(me.client.cancelCall).toHaveBeenCalledWith('bobs')
})
