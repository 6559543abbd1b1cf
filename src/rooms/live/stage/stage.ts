import { createStore } from 'zustand'
import type { Clock } from '#core/page/clock.ts'
import { roomsErrorOf } from '#core/records/room.ts'
import { eventConversationId } from '#lib/messages/conversation-ids.ts'
import type { ConferenceStore } from '#live/conference-store.ts'
import { Lifetime } from '#live/lifetime.ts'
import type { Engine } from '#live/session/engine.ts'
import type { SessionClaim } from '#live/session/owner.ts'
import { createRoomCall } from '#live/session/room-call.ts'
import type { TransportHealth } from '#live/sfu/transport-health.ts'
import type { RoomEvent, RosterSelfState } from '../../api/event-records.ts'
import type { roomsApi } from '../../api/rooms-api.ts'
import type { RoomWrite } from '../../use-room-write.ts'
import { createDevices, type DeviceChoice, devicesOf } from './devices.ts'
import { type DatedRoster, moment } from './moment.ts'
import { createScreenShare } from './screen-share.ts'

const HEARTBEAT_MS = 30_000
/** An event's end also takes its speakers off the stage, and the roster may tell of it first. */
const END_LAG_MS = 2000

/** What a stage has to say; each face of it has its own words, or none. */
interface StageVoice {
  microphoneOn?(): void
  deviceFailed(reason: string): void
  backToListening(): void
  joinedStage(): void
  /** The one place for a screen is somebody else's. */
  screenTaken?(): void
}

/** Whose stage it is. `onEnd`: it had to make way for another session, or was not let in. */
export interface StageOwner extends SessionClaim {
  say: StageVoice
  /** What is said of a request that was refused. */
  failed(error: unknown): string
}

/** One request to the service, by this person or by staff. */
export interface StageAction extends Pick<RoomWrite, 'send' | 'done'> {
  /** What it sets, and to what. */
  carries: Record<string, unknown>
  /** Whether the service shows that this stands so now. There is none for what it does not show. */
  find?(): Promise<boolean>
  /** What follows once it is done, also where that was learned late. */
  goOn?(): void
}

/** Its answer, also that of a look, is what follows from it. */
export type StageWrite = RoomWrite<void, () => void>

export interface StageParts {
  roomId: string
  eventId: string
  owner(): StageOwner
  api: typeof roomsApi
  engine: Engine
  conference: ConferenceStore
  health: TransportHealth
  /** Sends one request at a time, and finds out what became of it; a press meanwhile is dropped. */
  write(one: StageWrite): void
  clock: Clock
  /** Reads the event and its roster again. */
  refresh(): Promise<unknown>
  isSamePerson(): boolean
  untilInSight(): Promise<void>
}

interface StageFacts {
  event?: RoomEvent
  roster?: DatedRoster
  /** False while the person has yet to agree, or is shown that the stage cannot be reached. */
  mayAttend: boolean
}

export const isRemoval = (error: unknown) => roomsErrorOf(error).code === 'REMOVED_FROM_EVENT'

/**
 * One person at one live event: attending, their place, their devices and their requests. It is told
 * what was read of the event, and makes the media session follow.
 */
export function createStage(parts: StageParts) {
  const { roomId, eventId, owner, api, engine, conference, clock, refresh } = parts
  const conversationId = eventConversationId(eventId)
  let facts: StageFacts = { mayAttend: false }
  let acceptedAt = 0
  let isCounted = false
  let attendance: Lifetime | null = null

  const { actions: call, ownOf } = createRoomCall(engine, conversationId, () => ({
    ...owner(),
    onEnd() {
      leave()
      return owner().onEnd?.()
    },
  }))
  const session = () => ownOf(conference.getState())

  function mediaOf() {
    const current = session()
    const { localStream, remoteStreams, remoteScreenStreams, screenShareStream } = current
    return {
      ...devicesOf(current),
      localStream,
      remoteStreams,
      remoteScreenStreams,
      screenShareStream,
    }
  }

  const store = createStore(() => ({
    ...mediaOf(),
    connection: 'joining' as 'joining' | 'ready' | 'reconnecting' | 'failed',
    isRemoved: false,
    hasLeft: false,
    /** The media room has taken this device's place away: it no longer speaks for its owner. */
    isDisplaced: false,
    onStage: false,
    handRaised: false,
    invited: false,
    /** Between accepting an invitation and saying with which devices. */
    isChoosing: false,
    mutedByStaff: false,
    isOpening: false,
  }))
  type State = ReturnType<typeof store.getState>

  /** Skips what is shown already: a crowd's coming and going stirs the session, and must redraw nothing. */
  function show(next: Partial<State>): void {
    const shown = store.getState()
    const keys = Object.keys(next) as (keyof State)[]
    if (keys.some((key) => next[key] !== shown[key])) store.setState(next)
  }

  /** Sends a request whose end nobody waits for. */
  function tell(request: () => Promise<unknown>): void {
    if (parts.isSamePerson()) request().catch(() => {})
  }

  const devices = createDevices({
    call,
    session,
    untilInSight: parts.untilInSight,
    isHeard: () => parts.health.getSnapshot().send === 'connected',
    reportMuted: async (muted) =>
      parts.isSamePerson() && api.eventStageSelf(roomId, eventId, muted),
    say: {
      microphoneOn: () => owner().say.microphoneOn?.(),
      deviceFailed: (reason) => owner().say.deviceFailed(reason),
    },
    showMutedByStaff: (mutedByStaff) => show({ mutedByStaff }),
  })
  /** For what the roster says of this person. */
  const seen = (isSo: (own: RosterSelfState) => boolean) => async () => {
    const { myState } = await api.eventRoster(roomId, eventId)
    return myState !== null && isSo(myState)
  }
  const giveBack = () => tell(() => api.eventShareStop(roomId, eventId).then(refresh))
  const share = createScreenShare({ call, isCapturing: () => session().isScreenSharing, giveBack })

  function markRemoved(): void {
    show({ isRemoved: true })
    follow()
  }

  function attend(): Lifetime {
    const life = new Lifetime()
    let seen = ''
    const sendHeartbeat = () =>
      life.wait(api.eventAttend(roomId, eventId)).catch((error) => {
        if (!life.isOver && isRemoval(error)) markRemoved()
      })
    function keepCounted(): void {
      life.after(clock, HEARTBEAT_MS, () => {
        if (!store.getState().isDisplaced) void sendHeartbeat()
        keepCounted()
      })
    }

    function followSession(): void {
      if (life.isOver) return
      show(mediaOf())
      devices.followSession()
      share.followSession()
      const { connectionState, selfBlocked, roomTerminated, isDisplaced } = session()
      if (selfBlocked) {
        markRemoved()
        return
      }
      const state = roomTerminated ? 'terminated' : connectionState
      if (state === seen || state === 'idle') return
      // Counted only from here: before, the person may still be deciding whether to end a call for this.
      if (!seen) {
        isCounted = true
        void sendHeartbeat().then(() => life.isOver || refresh())
        keepCounted()
      }
      seen = state
      if (isDisplaced) {
        show({ isDisplaced })
        devices.stop()
      } else if (state === 'media_ready' && store.getState().isDisplaced) {
        show({ isDisplaced: false })
        void sendHeartbeat()
      }
      // Either may have an ordinary reason: this person was removed or banned, or the event is over.
      if (state === 'error') void sendHeartbeat()
      if (state === 'terminated' || isDisplaced) {
        void refresh().then(() => life.isOver || seen !== state || show({ connection: 'failed' }))
      } else if (state === 'error') show({ connection: 'failed' })
      else if (state === 'reconnecting') show({ connection: state })
      else show({ connection: state === 'media_ready' ? 'ready' : 'joining' })
      if (state === 'media_ready') follow()
    }

    life.onEnd(() => show({ ...mediaOf(), connection: 'joining' }))
    life.onEnd(engine.bind({ conversationId, chatType: 'room_event', participants: [] }))
    life.onEnd(call.leaveRoom)
    life.onEnd(() => {
      share.end()
      devices.stop()
    })
    life.onEnd(conference.subscribe(followSession))
    life.onEnd(parts.health.subscribe(devices.followLine))
    // After this returns, so that whatever the session reports at once finds the attendance.
    queueMicrotask(() => life.isOver || void call.joinRoom())
    return life
  }

  function follow(): void {
    const { event, roster, mayAttend } = facts
    const { isRemoved, hasLeft, isDisplaced, onStage: wasOnStage, isChoosing } = store.getState()
    const isAttending = mayAttend && event?.status === 'live' && !isRemoved && !hasLeft
    if (isAttending) attendance ??= attend()
    else {
      const ended = attendance
      attendance = null
      ended?.end()
    }

    const own = roster?.myState
    // An acceptance counts until a roster can know of it, whatever that one says.
    const hasJustAccepted = acceptedAt > (roster?.askedAt ?? 0)
    const onStage = hasJustAccepted || (own?.onStage ?? event?.isSpeaker ?? false)
    show({
      onStage,
      handRaised: own?.handRaised ?? event?.handRaised ?? false,
      invited: isAttending && !onStage && (own?.stageInvited ?? event?.stageInvited ?? false),
      isChoosing: isChoosing && isAttending && onStage,
    })
    if (!isAttending) return
    if (wasOnStage && !onStage) {
      share.end()
      if (devices.stop()) {
        attendance?.after(clock, END_LAG_MS, () => {
          if (!store.getState().onStage) owner().say.backToListening()
        })
      }
    }
    if (!roster || !own) return
    if (own.onStage && !isDisplaced) devices.followRoster(own.muted, roster.askedAt)
    share.followRoster(own.sharing, roster.askedAt)
  }

  /** The devices close first: on a bad line the service's answer takes long. */
  function leave(): void {
    const { hasLeft, isDisplaced } = store.getState()
    if (hasLeft) return
    show({ hasLeft: true })
    follow()
    if (isCounted && !isDisplaced) tell(() => api.eventLeave(roomId, eventId))
  }

  /** A refusal that the screen answers in its own way. */
  function answerTo(error: unknown): (() => void) | undefined {
    if (isRemoval(error)) return markRemoved
    const { screenTaken } = owner().say
    return roomsErrorOf(error).code === 'SHARE_IN_PROGRESS' ? screenTaken : undefined
  }

  function runStageAction({ send, find, goOn = () => {}, done, ...one }: StageAction): void {
    parts.write({
      ...one,
      isRecord: true,
      failed: (error) => owner().failed(error),
      async send(id) {
        try {
          await send(id)
          return goOn
        } catch (error) {
          const answer = answerTo(error)
          if (answer) return answer
          throw error
        }
      },
      find: find && (async () => (await find()) && goOn),
      done: (answer) => (answer === goOn && typeof done === 'string' ? done : ''),
      refresh,
    })
  }

  const maySend = () => attendance !== null && store.getState().onStage

  return {
    store,
    /** Follows what was read. With `mayAttend` false everything closes, but the service hears of no leave. */
    follow(next: StageFacts): void {
      facts = next
      follow()
    },
    markRemoved,
    actions: {
      runStageAction,
      leave,
      rejoin(): void {
        if (!attendance) return
        call.resetToIdle()
        void call.joinRoom()
      },

      raiseHand: () =>
        runStageAction({
          carries: { hand: true },
          send: () => api.raiseHand(roomId, eventId),
          // It may have been answered by now.
          find: seen((own) => own.handRaised || own.stageInvited || own.onStage),
        }),
      lowerHand: () =>
        runStageAction({
          carries: { hand: false },
          send: () => api.lowerHand(roomId, eventId),
          find: seen((own) => !own.handRaised),
        }),
      declineInvitation: () =>
        runStageAction({
          carries: { isDeclined: true },
          send: () => api.declineStageInvite(roomId, eventId),
          find: seen((own) => !own.stageInvited),
        }),
      acceptInvitation: () =>
        runStageAction({
          carries: { isAccepted: true },
          send: () => api.acceptStageInvite(roomId, eventId),
          find: seen((own) => own.onStage),
          goOn() {
            acceptedAt = moment()
            // The roster may have told sooner: whoever has pressed for a device by now has chosen.
            show({ isChoosing: !devices.isInUse() })
            follow()
          },
        }),
      /** Closes the choice of devices. The person stays on stage, with nothing switched on. */
      stopChoosing: () => show({ isChoosing: false }),
      async joinStage(choice: DeviceChoice): Promise<void> {
        if (store.getState().isOpening) return
        show({ isOpening: true })
        if (maySend() && (await devices.startStageMedia(choice))) owner().say.joinedStage()
        show({ isChoosing: false, isOpening: false })
      },

      toggleStageMic: () => void (maySend() && devices.toggleMicrophone()),
      toggleStageCamera: () => void (maySend() && devices.toggleCamera()),
      dismissMutedByStaff: () => show({ mutedByStaff: false }),

      startSharing: () =>
        runStageAction({
          carries: { screen: true },
          send: () => api.eventShareStart(roomId, eventId),
          find: seen((own) => own.sharing),
          goOn: () => void (maySend() ? share.capture() : giveBack()),
        }),
      /** The picture stops at once, also while another request is under way. */
      stopSharing(): void {
        if (share.end()) return
        runStageAction({
          carries: { screen: false },
          send: () => api.eventShareStop(roomId, eventId),
          find: seen((own) => !own.sharing),
        })
      },
    },
  }
}
