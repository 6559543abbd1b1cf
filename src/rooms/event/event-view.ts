import { isFullStaff } from '#lib/room-rank.ts'
import type { EventFacts, PublicEvent, RoomEvent } from '../api/event-records.ts'
import { eventStatusChip } from '../rules/events.ts'

/** All that is known of an event: either service may be the only one that tells of it. */
export type KnownEvent = EventFacts & Partial<RoomEvent & PublicEvent>

/** The public view wins, but only with what it says: its record fills each gap with a blank. */
export function mergeEventViews(ofRoom?: RoomEvent, open?: PublicEvent): KnownEvent | undefined {
  if (!ofRoom || !open) return ofRoom ?? open
  return {
    ...ofRoom,
    ...open,
    title: open.title || ofRoom.title,
    description: open.description || ofRoom.description,
    status: open.status || ofRoom.status,
    startAt: open.startAt || ofRoom.startAt,
    durationMinutes: open.durationMinutes || ofRoom.durationMinutes,
    mediaKind: open.mediaKind || ofRoom.mediaKind,
    recorded: open.recorded ?? ofRoom.recorded,
  }
}

export const isOver = ({ status }: KnownEvent) => status === 'ended' || status === 'cancelled'

export function mainActionOf(event: KnownEvent, now: number) {
  if (event.scope === 'public' && !event.registered && !isOver(event)) return 'register'
  const state = eventStatusChip(event, now)
  if (state === 'live') return 'join'
  if (state === 'soon') return 'view'
  return state === 'ended' && event.recording?.status === 'ready' ? 'watch' : null
}

export function canStartEvent({ status }: KnownEvent, role: string | null | undefined): boolean {
  return status === 'scheduled' && isFullStaff(role)
}

export function recordingLineKey({ status, recording, recorded }: KnownEvent) {
  if (status === 'cancelled') return null
  const state = recording?.status
  if (state === 'ready' || state === 'failed' || state === 'recording') {
    return `recording.${state}` as const
  }
  if (state && state !== 'none') return 'recording.processing'
  if (recorded === null) return null
  return recorded ? 'eventDetails.recordedYes' : 'eventDetails.recordedNo'
}
