import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import type { CallRecord } from '#core/records/call.ts'
import {
  callOf,
  device,
  later,
  NO_ANSWER,
  RING_MS,
  refusal,
  settle,
  state,
} from '../testing/device.ts'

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
    await me.hear('call:invite', { ...bobs, expiresAt: new Date().toISOString() })
    await me.hear('call:invite', callOf('others', 'bob', 'ann'))
    expect(state()).toMatchObject({ incoming: null, outgoing: null })
    await me.hear('call:invite', bobs)
    expect(me.invalidateActiveCall).toHaveBeenCalledWith('chat-bobs')
    await vi.advanceTimersByTimeAsync(RING_MS - 1)
    expect(me.isRinging()).toBe(true)
    await vi.advanceTimersByTimeAsync(1)
    expect([state().incoming, me.isRinging()]).toEqual([null, false])
  })

  test('rings on where the clock is ahead, until the service no longer knows it or does not answer', async () => {
    const call = { ...bobs, expiresAt: new Date(Date.now() - 15_000).toISOString() }
    for (const end of [async () => null, () => new Promise<null>(() => {})]) {
      me.client.fetchPendingCall.mockResolvedValue(call)
      await me.hear('call:invite', call)
      await vi.advanceTimersByTimeAsync(30_000)
      expect(me.isRinging()).toBe(true)
      me.client.fetchPendingCall.mockImplementation(end)
      await vi.advanceTimersByTimeAsync(10_000)
      expect([state().incoming, me.isRinging()]).toEqual([null, false])
    }
  })

  test('rings for no longer than a minute without the service, where the clock is behind', async () => {
    await me.hear('call:invite', {
      ...bobs,
      expiresAt: new Date(Date.now() + 3_600_000).toISOString(),
    })
    me.client.fetchPendingCall.mockRejectedValue(NO_ANSWER)
    await vi.advanceTimersByTimeAsync(70_000)
    expect([state().incoming, me.isRinging()]).toEqual([null, false])
  })

  test('is not lost with one answer where the clock is ahead, nor is the next one', async () => {
    const expiresAt = new Date(Date.now() - 15_000).toISOString()
    me.client.fetchPendingCall.mockResolvedValue({ ...bobs, expiresAt })
    const loseAnswer = () => me.client.fetchPendingCall.mockRejectedValueOnce(NO_ANSWER)
    loseAnswer()
    await me.hear('call:invite', { ...bobs, expiresAt })
    await vi.advanceTimersByTimeAsync(6000)
    expect(state().incoming?.callId).toBe('bobs')
    loseAnswer()
    await vi.advanceTimersByTimeAsync(6000)
    expect(state().incoming?.callId).toBe('bobs')

    me.client.fetchPendingCall.mockResolvedValue({ ...groups, expiresAt })
    await vi.advanceTimersByTimeAsync(6000)
    expect([state().incoming?.callId, me.isRinging()]).toEqual(['groups', true])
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
    me.client.readActiveCall.mockResolvedValue(groups)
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
    [refusal(409, { message: 'Busy' }), 'busy', []],
    [refusal(403, { message: 'Blocked' }), undefined, [['Blocked']]],
    [refusal(502), 'failed', []],
    [NO_ANSWER, 'failed', []],
  ])('says once why it could not be (%#)', async (failure, kind, notes) => {
    me.client.inviteCall.mockRejectedValue(failure)
    expect(await me.place()).toBeNull()
    expect(state().ending?.kind).toBe(kind)
    expect(state().outgoing).toBeNull()
    expect(me.say.notPlaced.mock.calls).toEqual(notes)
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

  test.each([
    ['cancelled', null, 1],
    ['answered in that moment', refusal(409), 0],
    ['still there, as nobody has heard', NO_ANSWER, 0],
  ])('is %s where both call each other, and the other one rings on', async (_, failure, isOver) => {
    const theirs = { ...bobs, conversationId: 'chat-mine' }
    await me.place()
    await me.hear('call:invite', theirs)
    me.client.readActiveCall.mockResolvedValueOnce(theirs).mockResolvedValue(me.mine)
    if (failure) me.client.cancelCall.mockRejectedValue(failure)
    await me.hear('roomSocket', 'connected')
    expect(me.client.cancelCall.mock.calls).toEqual([['mine']])
    expect(me.client.reportCallEnded).not.toHaveBeenCalled()
    expect(state()).toMatchObject({ incoming: { callId: 'bobs' } })
    expect([state().activeSession === null, me.isRinging()]).toEqual([Boolean(isOver), true])
  })

  test('ends with an answer to whoever calls back, although it is the one that the chat tells of', async () => {
    const theirs = { ...bobs, conversationId: 'chat-mine' }
    await me.place()
    await me.hear('call:invite', theirs)
    me.client.readActiveCall.mockResolvedValue(me.mine)
    await me.calls.accept(theirs)
    expect(me.client.cancelCall).toHaveBeenCalledWith('mine')
    expect(state().activeSession?.call.callId).toBe('bobs')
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
    me.client.readActiveCall.mockResolvedValue(me.mine)
    me.client.inviteCall.mockImplementation(async () => {
      await me.hear('call:invite', me.mine)
      throw NO_ANSWER
    })
    await me.place()
    expect(me.client.cancelCall).toHaveBeenCalledWith('mine')
    expect(state()).toMatchObject({ outgoing: null, ending: { kind: 'failed' } })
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

test('stopping hangs up, and what answers later opens nothing', async () => {
  await me.talk()
  await me.hear('call:invite', bobs)
  me.stop()
  await settle()
  expect(me.client.reportCallEnded).toHaveBeenCalledWith('mine')
  expect([me.listeners.size, vi.getTimerCount(), me.isRinging()]).toEqual([0, 0, false])

  me = device()
  const answer = later<{ call: CallRecord; turn: null }>()
  me.client.acceptCall.mockReturnValue(answer.promise)
  me.client.inviteCall.mockReturnValue(answer.promise)
  const accepting = me.calls.accept(bobs)
  await settle()
  const work = [accepting, me.place()]
  await settle()
  me.stop()
  answer.answer({ call: bobs, turn: null })
  await Promise.all(work)
  expect(state()).toMatchObject({ activeSession: null, outgoing: null, ending: null })
  expect(me.client.reportCallEnded).toHaveBeenCalledWith('bobs')
  expect(me.client.cancelCall).toHaveBeenCalledWith('bobs')
})
