import { useQuery } from '@tanstack/react-query'
import { useEffect, useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { useStore } from 'zustand'
import { readAgain } from '#core/cache/read-again.ts'
import { untilInSight } from '#core/lock/in-sight.ts'
import { useWasUnlocked } from '#core/lock/use-was-unlocked.ts'
import { systemClock } from '#core/page/clock.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import type { Saved } from '#core/writes/create-writes.ts'
import { useConferenceStore } from '#live/conference-store.ts'
import { engine } from '#live/session/page-engine.ts'
import { useReconnectWatchdog } from '#live/session/reconnect-watchdog.ts'
import { preloadSfuLibrary } from '#live/sfu/library.ts'
import { fetchRelay } from '#live/sfu/page-sfu.ts'
import { sfuTransportStates } from '#live/sfu/transport-health.ts'
import { notificationsSocket } from '#realtime/sockets/page-sockets.ts'
import { useLatest } from '#ui/use-latest.ts'
import type { RoomEvent } from '../../api/event-records.ts'
import { ROOMS_QUERY_KEYS } from '../../api/keys.ts'
import { isRefusal } from '../../api/requests.ts'
import { roomsApi } from '../../api/rooms-api.ts'
import { useRoomWrite } from '../../use-room-write.ts'
import { type DatedRoster, moment } from './moment.ts'
import { followEventNotices } from './notices.ts'
import { createStage, isRemoval, type StageOwner, type StageWrite } from './stage.ts'

const POLL_MS = 15_000

interface StageOptions {
  roomId: string
  eventId: string
  owner: StageOwner
  /** False, at any time, keeps the person out of the media room, and uncounted. */
  mayAttend?(event: RoomEvent): boolean
}

/** Why there is no stage, or none any more. Each face of it has its own words. */
type StageEnd =
  | 'removed'
  | 'ended'
  | 'cancelled'
  /** The service shows this person no such event. */
  | 'gone'
  /** It shows the event, but not who takes part. */
  | 'refused'
  /** Another device has taken the place. */
  | 'displaced'
  | 'unavailable'

function refreshStage(roomId: string, eventId: string) {
  const keys = [ROOMS_QUERY_KEYS.eventRoster(roomId, eventId), ROOMS_QUERY_KEYS.events(roomId)]
  return Promise.all(keys.map((queryKey) => readAgain(queryKey)))
}

async function readRoster(roomId: string, eventId: string): Promise<DatedRoster> {
  const askedAt = moment()
  return { ...(await roomsApi.eventRoster(roomId, eventId)), askedAt }
}

/**
 * A live event without its screen, for a room's stage and for a hosted session alike. The session
 * plays everybody's sound by itself: tiles draw pictures only. Key the screen by its event.
 */
export function useStage({ roomId, eventId, owner, mayAttend = () => true }: StageOptions) {
  const eventRead = useQuery({
    queryKey: ROOMS_QUERY_KEYS.event(roomId, eventId),
    queryFn: () => roomsApi.event(roomId, eventId),
    refetchInterval: POLL_MS,
    // Somebody who speaks behind another window must still learn that it is over, or that they are muted.
    refetchIntervalInBackground: true,
    staleTime: 0,
    retry: false,
  })
  const event = eventRead.data
  const latestOwner = useLatest(owner)
  const goOn = ({ result }: Saved) => (result as () => void)()
  const saving = useRoomWrite(`event ${eventId} stage`, {
    about: event?.title,
    onSaved: goOn,
    onEarlier(saved) {
      goOn(saved)
      return true
    },
  })
  const latestWrite = useLatest(saving.write)
  const [parts] = useState(() => ({
    roomId,
    eventId,
    owner: () => latestOwner.current,
    api: roomsApi,
    engine,
    conference: useConferenceStore,
    health: sfuTransportStates,
    write: (one: StageWrite) => void latestWrite.current(one),
    socket: notificationsSocket,
    clock: systemClock,
    refresh: () => refreshStage(roomId, eventId),
    isSamePerson: samePersonCheck(),
    untilInSight,
  }))
  const [stage] = useState(() => createStage(parts))
  const state = useStore(stage.store)
  const [isTryingAgain, setTryingAgain] = useState(false)

  const [lastFailure, setLastFailure] = useState(eventRead.error)
  if (eventRead.error && eventRead.error !== lastFailure) setLastFailure(eventRead.error)
  const isOver = event?.status === 'ended' || event?.status === 'cancelled'
  const rosterRead = useQuery({
    queryKey: ROOMS_QUERY_KEYS.eventRoster(roomId, eventId),
    queryFn: () => readRoster(roomId, eventId),
    enabled: !state.isRemoved && !isOver,
    refetchInterval: POLL_MS,
    refetchIntervalInBackground: true,
    staleTime: 0,
    // An earlier visit's place and invitation no longer hold.
    gcTime: 0,
  })
  const roster = rosterRead.data
  // Not by `isError`, which every further try takes back.
  const isMissing = !event && eventRead.isFetchedAfterMount
  const hasNoRoster = !roster && rosterRead.isFetchedAfterMount
  const { error: rosterFailure, isSuccess: hasAnswered } = rosterRead
  const [refusal, setRefusal] = useState(rosterFailure)
  // A lost answer takes back no refusal, or whoever is out would be let in by it.
  const isNews = hasAnswered || isRefusal(rosterFailure) || (rosterFailure && !isRefusal(refusal))
  if (isNews && rosterFailure !== refusal) setRefusal(rosterFailure)
  // The media room may live on, and would go on hearing somebody whom nobody can mute any more.
  const isRefused = isRefusal(refusal)

  function endOf(): StageEnd | null {
    if (state.isRemoved) return 'removed'
    if (event?.status === 'ended' || event?.status === 'cancelled') return event.status
    if (isMissing) return isRefusal(lastFailure) ? 'gone' : 'unavailable'
    if (isRefused) return 'refused'
    if (!hasNoRoster && state.connection !== 'failed') return null
    return state.isDisplaced && !refusal ? 'displaced' : 'unavailable'
  }

  const isAdmitted = useWasUnlocked() && !!event && mayAttend(event) && !hasNoRoster && !isRefused

  useLayoutEffect(() => {
    stage.follow({ event, roster, mayAttend: isAdmitted })
  }, [stage, event, roster, isAdmitted])
  useLayoutEffect(() => () => stage.follow({ mayAttend: false }), [stage])
  useLayoutEffect(() => {
    if (isRemoval(rosterRead.error)) stage.markRemoved()
  }, [stage, rosterRead.error])

  useEffect(() => followEventNotices(parts, parts.roomId, parts.eventId), [parts])
  useEffect(() => {
    preloadSfuLibrary()
    void fetchRelay()
  }, [])
  const hearsNotices = useSyncExternalStore(
    notificationsSocket.onStateChange,
    notificationsSocket.isConnected,
  )

  const isLive = event?.status === 'live'
  const { reconnecting } = useReconnectWatchdog({ active: state.connection === 'ready' })
  return {
    ...state,
    ...stage.actions,
    busy: saving.isStill || state.isOpening,
    event,
    roster,
    isLive,
    end: endOf(),
    /** Why the event is out of reach, if the service has said so. */
    refusal,
    isJoining: !event || (isLive && (!roster || state.connection === 'joining')),
    isReconnecting:
      isLive &&
      (!hearsNotices ||
        rosterRead.isRefetchError ||
        state.connection === 'reconnecting' ||
        reconnecting),
    isTryingAgain,
    tryAgain(): void {
      setTryingAgain(true)
      void parts.refresh().finally(() => setTryingAgain(false))
      if (state.connection === 'failed') stage.actions.rejoin()
    },
  }
}

export type Stage = ReturnType<typeof useStage>
