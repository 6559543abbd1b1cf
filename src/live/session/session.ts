import type { ChatConnectionStore } from '#realtime/sockets/chat-connection-store.ts'
import type { ConversationSocket } from '#realtime/sockets/conversation-socket.ts'
import { Lifetime } from '../lifetime.ts'
import { setupHandlers } from '../room-sync/manager.ts'
import type { RoomParts, SessionEvents } from '../room-sync/room.ts'
import { type RoomWire, tell } from '../sfu/signal.ts'
import { liveTexts } from '../texts.ts'
import { createRequests } from './moderation.ts'
import { createOwnMedia, type MediaParts } from './own-media.ts'
import { playRemoteSound, type SoundParts } from './remote-sound.ts'

const JOIN_TIMEOUT_MS = 15_000
/** A room lists its people at once, but may confirm a join much later. Neither holds up the media for longer. */
const SIGN_OF_ROOM_MS = 3000
const MAX_REDIRECTS = 2
const GATEWAY_TIMEOUT_MS = 12_000
const REJOIN_AT_GATEWAY_MS = 200
const REJOIN_IN_PLACE_MS = 1000
/** Longer than the 30 s after which a call counts as lost, which is the call's to say. */
const SOCKET_TIMEOUT_MS = 45_000
/** Whoever is awake has given up by then. */
const SLEPT_MS = 2 * SOCKET_TIMEOUT_MS
/** By itself the socket soon waits longer between two tries than anybody stays on the line. */
const HURRY_MS = 3000

export interface SessionParts extends RoomParts, MediaParts, SoundParts {
  socket: RoomWire['socket'] &
    Pick<ConversationSocket, 'reconnectToEndpoint' | 'hurry' | 'getSilence'>
  connection: ChatConnectionStore
  /** This and `openConversation` return how to let go. */
  holdPage(): () => void
  openConversation(conversationId: string): () => void
}

type Phase = 'idle' | 'waiting' | 'redirected' | 'joining' | 'ready' | 'failed'

/**
 * One stay in one room, from entering to leaving. It may join the room many times: each phase has a
 * lifetime of its own, and entering the next ends all that the last one waited for.
 */
export function createSession(parts: SessionParts, conversationId: string, selfId: string) {
  const { clock, socket, connection, store, sfu } = parts
  const wire = { socket, clock, conversationId }
  const life = new Lifetime()
  const known = { present: new Set<string>(), saidMuted: new Map<string, boolean>() }
  let phase: Phase = 'idle'
  let phaseLife = new Lifetime(life)
  let isUnderWay = false
  let isMember = false
  let redirects = 0

  life.onEnd(() => store.getState().reset())
  life.onEnd(() => {
    if (isMember) tell(wire, 'room:leave')
  })
  life.onEnd(parts.holdPage())
  life.onEnd(parts.openConversation(conversationId))
  life.onEnd(() => parts.capture.cleanup())
  playRemoteSound(parts, life)
  const media = createOwnMedia(parts, {
    life,
    selfId,
    isUnderWay: () => isUnderWay && !life.isOver,
    hasTransports: () => phase === 'ready',
  })

  type Connection = ReturnType<ChatConnectionStore['getState']>
  const isOurs = (it: Connection) => it.activeConversationId === conversationId
  const isUp = (it: Connection) => isOurs(it) && it.isConnected

  function enter(next: Phase, shown: Partial<ReturnType<typeof store.getState>>): Lifetime {
    phase = next
    phaseLife.end()
    const entered = new Lifetime(life)
    phaseLife = entered
    store.getState().incrementEpoch()
    store.setState({
      error: null,
      isDisplaced: false,
      hasJoinedRoom: false,
      isMediaInitialized: false,
      ...shown,
    })
    return entered
  }

  /** Ends the join and closes every device: no screen shows a microphone beside an error. */
  function stop(next: 'idle' | 'failed', shown: Parameters<typeof enter>[1]): void {
    isUnderWay = false
    media.close()
    enter(next, shown)
  }

  /** Another of the person's devices or tabs goes on, and would lose its place if this one left. */
  function displace(error: string = liveTexts()('live.join.displaced')): void {
    isMember = false
    stop('idle', { connectionState: 'error', error, isDisplaced: true })
  }

  const fail = (error: string) => stop('failed', { connectionState: 'error', error })
  const failAsUnreachable = () => fail(liveTexts()('live.join.unreachable'))

  /** "Reconnecting" lasts until sound can flow again: a call counts how long it does. */
  const onTheWay = () => ({
    connectionState: isUnderWay || redirects > 0 ? ('reconnecting' as const) : ('joining' as const),
    joinedConversationId: conversationId,
  })

  function joinWhenConnected(): void {
    if (isUp(connection.getState())) return void join()
    const waiting = enter('waiting', onTheWay())
    waiting.after(clock, SOCKET_TIMEOUT_MS, failAsUnreachable)
    const hurry = () => {
      if (isOurs(connection.getState())) socket.hurry()
      waiting.after(clock, HURRY_MS, hurry)
    }
    waiting.after(clock, HURRY_MS, hurry)
  }

  function followRedirect(endpointUrl: string | null): void {
    if (redirects >= MAX_REDIRECTS) {
      fail(liveTexts()('live.join.tooManyRedirects'))
      return
    }
    redirects++
    if (!endpointUrl) {
      enter('waiting', onTheWay()).after(clock, REJOIN_IN_PLACE_MS, joinWhenConnected)
      return
    }
    enter('redirected', onTheWay()).after(clock, GATEWAY_TIMEOUT_MS, failAsUnreachable)
    if (!socket.reconnectToEndpoint(endpointUrl)) failAsUnreachable()
  }

  const events: Omit<SessionEvents, 'joined' | 'listed'> = {
    // A place that was taken away, as by another device, is not taken back without being asked.
    failed: (error) => (phase === 'ready' ? displace(error) : fail(error)),
    redirected: followRedirect,
    closed(why) {
      if (why === 'roomTerminated') isMember = false
      stop('idle', { connectionState: 'idle', joinedConversationId: null, [why]: true })
    },
    mutedByHost: media.setMutedByHost,
  }

  async function join(): Promise<void> {
    const attempt = enter('joining', onTheWay())
    let isAnswered = false
    // Also when sound could flow: without an answer, nobody who was there before is ever heard.
    attempt.after(clock, JOIN_TIMEOUT_MS, () => {
      if (phase !== 'ready' || !isAnswered) fail(liveTexts()('live.join.timedOut'))
    })
    let goOn = () => {}
    const signOfRoom = new Promise<void>((resolve) => {
      goOn = resolve
    })
    attempt.after(clock, SIGN_OF_ROOM_MS, goOn)
    function joined(): void {
      if (isAnswered) return
      isAnswered = true
      store.getState().setHasJoinedRoom(true)
      goOn()
    }
    function listed(): void {
      media.show()
      joined()
    }
    const session = { ...events, joined, listed }
    const remote = setupHandlers({ ...parts, wire, life: attempt, selfId, ...known, session })
    attempt.onEnd(() => sfu.cleanup())
    if (attempt.isOver) return
    isMember = true
    tell(wire, 'room:join')

    try {
      await attempt.wait(signOfRoom)
      attempt.throwIfOver()
      if (store.getState().connectionState === 'joining') {
        store.setState({ connectionState: 'initializing_media' })
      }
      const { mirrorStreams: changed, flushPendingProducers: restore } = remote
      await sfu.initializeDevice(conversationId, { changed, restore })
      attempt.throwIfOver()
      await sfu.createSendTransport()
      attempt.throwIfOver()
      await sfu.createRecvTransport()
      attempt.throwIfOver()
    } catch (error) {
      if (attempt.isOver) return
      console.warn('[room-call]', 'Could not join', error)
      fail(liveTexts()('live.join.failed'))
      return
    }
    phase = 'ready'
    isUnderWay = true
    redirects = 0
    void remote.flushPendingProducers()
    media.resend()
    // The server may have forgotten the raised hand with the connection.
    if (store.getState().handRaised) tell(wire, 'room:raise-hand')
    store.setState({
      connectionState: 'media_ready',
      hasJoinedRoom: true,
      isMediaInitialized: true,
    })
  }

  function followConnection(now: Connection, before: Connection): void {
    if (phase === 'idle' || life.isOver) return
    if (isUp(now)) {
      if (isUp(before)) return
      const hasSlept = isUnderWay && socket.getSilence() > SLEPT_MS
      const isInCall = parts.inCallContext()
      // Nobody expects to be heard as they open their laptop.
      if (hasSlept && !isInCall) media.close()
      // The call that it slept through may go on with its owner's phone.
      if (hasSlept && isInCall) displace(liveTexts()('live.join.unreachable'))
      else if (phase === 'redirected') {
        phaseLife.after(clock, REJOIN_AT_GATEWAY_MS, joinWhenConnected)
      } else void join()
    } else if (phase !== 'failed') {
      const isGivenUp = isOurs(now) && now.connectionState === 'disconnected'
      if (isGivenUp) fail(now.error ?? liveTexts()('live.join.unreachable'))
      else if (isUp(before) && phase !== 'redirected') joinWhenConnected()
    }
  }
  life.onEnd(connection.subscribe(followConnection))

  return {
    conversationId,
    life,
    displace: () => displace(),
    /** Does nothing while a join runs or stands. */
    join(): void {
      if (life.isOver || (phase !== 'idle' && phase !== 'failed')) return
      redirects = 0
      joinWhenConnected()
    },
    /** Clears the way for another try. Whoever was muted stays so. */
    resetToIdle(): void {
      if (life.isOver) return
      stop('idle', {})
      for (const each of Object.values(known)) each.clear()
      store.getState().reset()
      media.show()
    },
    controls: {
      ...media.controls,
      ...createRequests(store, selfId, (event, fields) => tell(wire, event, fields)),
    },
  }
}

export type Session = ReturnType<typeof createSession>
