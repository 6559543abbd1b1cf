import { vi } from 'vitest'
import { HttpError } from '#core/http/http-client.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { systemClock } from '#core/page/clock.ts'
import type { CallRecord } from '#core/records/call.ts'
import { parseCallChip } from '#lib/messages/call-chip.ts'
import type { CallPage } from '../signalling/call-page.ts'
import { createCallSignalling } from '../signalling/signalling.ts'

export const RING_MS = 45_000
export const NEXT_CHANCE_MS = 5000
export const state = useCallStore.getState
export const settle = () => vi.advanceTimersByTimeAsync(0)
export const refusal = (status: number, data = {}) => new HttpError('refused', { status, data })
export const NO_ANSWER = new HttpError('no answer')

export function callOf(callId: string, caller: string, ...recipients: string[]): CallRecord {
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

export function later<Value>() {
  let answer: (value: Value) => void = () => {}
  let fail: (reason: unknown) => void = () => {}
  const promise = new Promise<Value>((resolve, reject) => {
    answer = resolve
    fail = reject
  })
  return { promise, answer, fail }
}

/** One person's device, whose service answers as it is told. */
export function device() {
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
    declineCall: vi.fn(async (_callId: string) => {}),
    cancelCall: vi.fn(async (_callId: string) => {}),
    reportCallEnded: vi.fn(async (_callId: string) => {}),
    fetchPendingCall: vi.fn<Client['fetchPendingCall']>(async () => null),
    readActiveCall: vi.fn<Client['readActiveCall']>(async () => null),
    tellsOfCall: vi.fn(async () => false),
  }
  const page = {
    clock: systemClock,
    serviceNow: Date.now,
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
    isInSession: async () => state().activeSession !== null,
    endOtherSessions: vi.fn(async () => {}),
    makeWay: vi.fn(),
    say: {
      answeredElsewhere: vi.fn(),
      connectionProblem: vi.fn(),
      isOver: vi.fn(),
      notPlaced: vi.fn(),
    },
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
