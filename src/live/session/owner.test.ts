import { afterEach, expect, it, vi } from 'vitest'
import { useCallStore } from '#core/live/call-store.ts'
import { useHostedSessionStore } from '#core/live/hosted-session-store.ts'
import { useLiveEventStore } from '#core/live/live-event-store.ts'
import { sessionLock } from '#core/live/session-lock.ts'
import { createWorld, JOIN_MS, type World } from '../testing/world.ts'
import { displaceSession, endOtherSessions, hasConflictHere, registerSessionEnd } from './owner.ts'
import { useSessionQuestion } from './question.ts'

const leaveCall = vi.fn()
registerSessionEnd('call', leaveCall)
const leaveEvent = vi.fn(() => Promise.reject(new Error('offline')))
registerSessionEnd('event', leaveEvent)
registerSessionEnd('hosted', leaveEvent)

const call = { callId: 'it', roomId: 'r' }
const beginCall = () => useCallStore.getState().startSession(call, 'caller')
const event = { roomId: 'r', eventId: 'it', title: '' }
const step = { roomId: 'r', eventId: 'e', stepId: 'it' }

afterEach(async () => {
  await endOtherSessions()
  vi.clearAllMocks()
})

it.each([
  ['a call', beginCall, leaveCall, expect.objectContaining({ call })],
  [
    'a minimised event',
    () => useLiveEventStore.getState().enterLiveEvent(event),
    leaveEvent,
    event,
  ],
  ['a hosted session', () => useHostedSessionStore.getState().enterSession(step), leaveEvent, step],
])(
  '%s conflicts with all but itself, and lets go before its service knows',
  async (_, begin, tell, what) => {
    begin()
    await endOtherSessions('it')
    expect([hasConflictHere('it'), hasConflictHere('other')]).toEqual([false, true])
    const ending = endOtherSessions('other')
    expect(hasConflictHere()).toBe(false)
    await ending
    expect(tell).toHaveBeenCalledExactlyOnceWith(what)
  },
)

it('a call that has moved to another device makes way as one that did', async () => {
  beginCall()
  useCallStore.getState().setSessionDisplaced(true)
  await endOtherSessions()
  expect(hasConflictHere()).toBe(false)
  expect(leaveCall).toHaveBeenCalledWith(expect.objectContaining({ isDisplaced: true }))
})

it.each([
  ['conference', 'cancel', 'first'],
  ['conference', 'confirm', 'second'],
  ['call', null, 'second'],
] as const)(
  'a %s beside a running session, answered with %s, leaves the %s',
  async (kind, answer, winner) => {
    const world = createWorld()
    const ended: string[] = []
    const first = world.open('first', { kind: 'conference', onEnd: () => ended.push('first') })
    await world.advance(JOIN_MS)
    void first.startAudioOnly()
    await world.advance(100)
    const second = world.open('second', { kind, onEnd: () => ended.push('second') })
    await world.advance(JOIN_MS)
    if (answer) {
      expect([world.room.boundTo(), world.sent()]).toEqual(['first', ['audio']])
      useSessionQuestion.getState().question?.[answer]()
      await world.advance(JOIN_MS)
    }
    const loser = winner === 'first' ? second : first
    loser.toggleMic()
    loser.close()
    await world.advance(200)
    expect(ended).toEqual([winner === 'first' ? 'second' : 'first'])
    expect(world.state()).toMatchObject({
      joinedConversationId: winner,
      connectionState: 'media_ready',
      isMuted: false,
    })
    expect(world.sent()).toEqual(winner === 'first' ? ['audio'] : [])
    expect(world.count('room:leave')).toBe(winner === 'first' ? 0 : 1)
    expect(useSessionQuestion.getState().question).toBeNull()
  },
)

it.each([
  ['the same session falls silent, and tells nobody', true, 'error', [], 0],
  ['another session ends its own', false, 'idle', ['ended'], 1],
])('a tab that makes way for %s', async (_, isForSame, connectionState, ended, leaves) => {
  const take = vi.spyOn(sessionLock, 'take')
  const world = createWorld()
  const onEnd = vi.fn(() => 'ended')
  const screen = world.open('room', { kind: 'conference', onEnd })
  await world.advance(JOIN_MS)
  void screen.startAudioOnly()
  await world.advance(100)
  expect(world.sent()).toEqual(['audio'])
  take.mock.lastCall?.[1](isForSame)
  expect([world.devices.live(), world.state().connectionState]).toEqual([[], connectionState])
  expect(world.state().isDisplaced).toBe(isForSame)
  expect(onEnd.mock.results.map(({ value }) => value)).toEqual(ended)
  screen.close()
  await world.advance(200)
  expect(world.count('room:leave')).toBe(leaves)
})

it.each([
  ['has had time to follow', 5000, () => {}],
  [
    'has taken the place',
    0,
    (room: World['room']) => room.send('room:error', { code: 'JOIN_FAILED' }),
  ],
])(
  'a call that moves to another device is silent at once, and left when that one %s',
  async (_, waitMs, follow) => {
    const world = createWorld()
    const screen = world.open('room', { id: 'call' })
    await world.advance(JOIN_MS)
    void screen.startAudioOnly()
    await world.advance(100)
    displaceSession('call')
    screen.close()
    await world.advance(waitMs || 1000)
    expect([world.devices.live(), world.room.boundTo()]).toEqual([[], 'room'])
    void follow(world.room)
    await world.advance(200)
    expect([world.count('room:leave'), world.leftovers()]).toEqual([0, []])
  },
)

it('a call that another tab has taken over is taken back by a press', async () => {
  const take = vi.spyOn(sessionLock, 'take')
  const world = createWorld()
  const screen = world.open('room')
  await world.advance(JOIN_MS)
  take.mock.lastCall?.[1](true)
  take.mockClear()
  await screen.joinRoom()
  await world.advance(JOIN_MS)
  expect(world.state()).toMatchObject({ connectionState: 'media_ready', isDisplaced: false })
  take.mock.lastCall?.[1](true)
  expect(world.state().isDisplaced).toBe(true)
})
