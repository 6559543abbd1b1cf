/*
 * Builds the real engine, store, socket and SFU client around fake devices, a fake library and a
 * fake room, all driven by one fake clock. Tests open a screen, act through it, advance the time,
 * and read what is sent, heard and said. Whatever the engine acquires, such as timers, sounds and
 * holds, is counted in a set until it is released, so that `leftovers` can name what a closed
 * session failed to give back.
 */
import { vi } from 'vitest'
import type { HttpClient } from '#core/http/http-client.ts'
import type { Clock } from '#core/page/clock.ts'
import { createChatConnectionStore } from '#realtime/sockets/chat-connection-store.ts'
import { createConversationSocket } from '#realtime/sockets/conversation-socket.ts'
import { createSocketLogger } from '#realtime/sockets/socket-log.ts'
import type { SocketPage } from '#realtime/sockets/socket-page.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import { MediaStreamManager } from '../capture/manager.ts'
import { createConferenceStore } from '../conference-store.ts'
import { UserProfileService } from '../profiles.ts'
import { createEngine } from '../session/engine.ts'
import type { SessionClaim } from '../session/owner.ts'
import type { SoundElement } from '../session/remote-sound.ts'
import { createRoomCall } from '../session/room-call.ts'
import { SfuClient } from '../sfu/client.ts'
import { TransportHealth } from '../sfu/transport-health.ts'
import { createFakeDevices, createFakeLibrary, FakeStream } from './fake-media.ts'
import { createFakeRoom, SELF } from './fake-room.ts'

const API = 'https://api.test'
/** The pause before the socket connects, and a few exchanges. */
export const JOIN_MS = 2300
export const PROFILE_MS = 500

/** The whole engine on the real conversation socket, between fake devices and a fake room. */
export function createWorld() {
  // Code that calls `new MediaStream()` gets the fake one. The stub is global and stays until the
  // test run takes it back.
  vi.stubGlobal('MediaStream', FakeStream)
  const time = createFakeClock()
  // Timers set through the engine's clock that have neither run nor been cleared.
  const timers = new Set<unknown>()
  let sleptMs = 0
  const clock: Clock = {
    // A sleep moves only this reading. After `sleep(30_000)` a timer with 5 seconds left still
    // needs 5 seconds of `advance`, but then finds that 35 have gone by.
    now: () => time.now() + sleptMs,
    setTimeout(run, delayMs) {
      const timer = time.setTimeout(() => {
        // Taken out before it runs, so a timer that has fired is not counted as left over.
        timers.delete(timer)
        run()
      }, delayMs)
      timers.add(timer)
      return timer
    },
    clearTimeout(timer) {
      timers.delete(timer)
      time.clearTimeout(timer)
    },
  }
  // The room gets the plain clock: its pings renew themselves without end, and on the counted
  // clock they would always show up as leftover timers.
  const room = createFakeRoom(time)
  const devices = createFakeDevices()
  const library = createFakeLibrary()
  const log = createSocketLogger(clock)
  const page: SocketPage = {
    clock,
    log,
    // A fixed value makes every wait that depends on chance the same in each run.
    random: () => 0.5,
    loadSocketClient: async () => room.open,
    // No page signal ever arrives, and there is nothing to unsubscribe from.
    onSignal: () => () => {},
    session: {
      currentAccessToken: () => 'token',
      currentUserId: () => SELF,
      refreshAccessToken: async () => 'token',
    },
  }
  const socket = createConversationSocket(page, { apiBaseUrl: API, isSecurePage: true })
  const endpoints = { getSfuEndpoint: vi.fn(async () => ({})) }
  const { useChatConnectionStore: connection } = createChatConnectionStore(
    page,
    socket,
    endpoints,
    API,
  )

  const profileOf = (userId?: string) => ({ userId, fullname: `Dr ${userId}` })
  // Answers in the shape of an HTTP response, only after `PROFILE_MS`, so a test can look at the
  // time before names are known.
  const later = (data: unknown) =>
    new Promise((resolve) => time.setTimeout(() => resolve({ data }), PROFILE_MS))
  const http = {
    get: vi.fn((url: string) => later(profileOf(url.split('/').reverse()[1]))),
    post: vi.fn((_: string, body: { userIds: string[] }) => later(body.userIds.map(profileOf))),
  }

  const store = createConferenceStore()
  const health = new TransportHealth()
  const sfu = new SfuClient({ socket, clock, health, createDevice: library.createDevice })
  const said: string[] = []
  const sounds = new Set<SoundElement>()
  const holds = new Set<object>()
  // Each call gets an object of its own, so two holds of the same kind count as two, and releasing
  // one twice does not release the other.
  const hold = () => {
    const holder = {}
    holds.add(holder)
    return () => void holds.delete(holder)
  }
  const sight = {
    isHidden: false,
    waiting: new Set<() => void>(),
    // The flag changes first, so that work which asks again while it runs is not put back to wait.
    show(): void {
      sight.isHidden = false
      for (const run of sight.waiting) run()
      sight.waiting.clear()
    },
  }
  const fetchRoles = vi.fn(async () => ({ host: [] as string[], coHost: [] as string[] }))
  const { getUserMedia, getDisplayMedia } = devices

  const engine = createEngine({
    ...{ clock, socket, connection, store, sfu, log, fetchRoles },
    capture: new MediaStreamManager({
      getUserMedia,
      explain: async () => true,
      stopExplaining() {},
    }),
    profiles: new UserProfileService(http as unknown as HttpClient),
    signedIn: () => ({ userId: SELF, token: 'token' }),
    patchLists() {},
    say: (_, text) => void said.push(text),
    // Read at each call, since `world` is defined further down and tests change the flag during a
    // run.
    inCallContext: () => world.isInCall,
    whenInSight(run) {
      if (sight.isHidden) sight.waiting.add(run)
      else run()
      // Lets the caller withdraw work that still waits; once it has run, this does nothing.
      return () => void sight.waiting.delete(run)
    },
    startScreenCapture: getDisplayMedia,
    showScreenShareFailure: () => void said.push('share failed'),
    addSoundElement() {
      // Starts paused, so a sound counts as heard only after `play` and until `remove`.
      const element: SoundElement = {
        srcObject: null,
        paused: true,
        play: async () => void Object.assign(element, { paused: false }),
        remove: () => void sounds.delete(element),
      }
      sounds.add(element)
      return element
    },
    keepSoundOpen: hold,
    askForTouch: hold,
    onTouch: hold,
    holdPage: hold,
    openConversation: hold,
  })

  const world = {
    ...{ room, sight, devices, library, health, sfu, said, sounds, http, endpoints, fetchRoles },
    isInCall: false,
    advance: time.advance,
    /** Time goes by, and no timer runs. */
    sleep(ms: number): void {
      sleptMs += ms
    },
    clock,
    engine,
    store,
    state: store.getState,
    /** What a screen does as it comes, and with `close` as it goes. */
    open(conversationId = 'room', claim: Partial<SessionClaim> = {}) {
      // The screen is bound before it joins, and on closing it is unbound before it leaves. The
      // join is not awaited: the caller has to advance the time, by about `JOIN_MS`, for it to
      // finish.
      const unbind = engine.bind({ conversationId, chatType: 'room', participants: [] })
      // The claim is spread last, so a test can replace the kind or the id.
      const owner = () => ({ kind: 'call' as const, id: conversationId, ...claim })
      const { actions } = createRoomCall(engine, conversationId, owner)
      void actions.joinRoom()
      return {
        ...actions,
        close(): void {
          unbind()
          actions.leaveRoom()
        },
      }
    },
    /** What leaves this device: the track's source, in brackets while it is switched off. */
    sent: () =>
      library
        .producers()
        .filter(({ track }) => track.readyState === 'live')
        .map(({ track }) => (track.enabled ? track.label : `(${track.label})`))
        .sort(),
    /** The producers whose sound is played. */
    heard: () =>
      [...sounds]
        .filter(({ paused }) => !paused)
        .map(({ srcObject }) => (srcObject as MediaStream).getTracks()[0]?.label)
        .sort(),
    // Counts requests that reached the room, including those whose answer was lost or delayed.
    count: (event: string) => room.heard.filter((it) => it.event === event).length,
    leftovers: () =>
      Object.entries({
        tracks: devices.live().length,
        transports: library.open().length,
        timers: timers.size,
        listeners: room.listeners().length,
        sounds: sounds.size,
        holds: holds.size,
        socket: room.boundTo(),
        state: store.getState().connectionState !== 'idle',
      }).flatMap(([what, left]) => (left ? [`${what}: ${left}`] : [])),
  }
  return world
}

export type World = ReturnType<typeof createWorld>
export type Screen = ReturnType<World['open']>
