import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { fieldsOf, textOf, textsOf } from '#lib/readers.ts'
import type { ConferenceParticipant } from '#live/conference.ts'

/** Pictures are as they are stored: "att:" and an id, or an address. What is missing is empty. */
export interface ConferenceRoom {
  id: string
  name: string
  avatar: string
  coverImage: string
  summary: string
  links: string[]
  isLive: boolean
  publishedAt: string
  /** User ids. */
  hosts: string[]
  coHosts: string[]
  allowRaiseHand: boolean
  allowComment: boolean
  isPrivate: boolean
}

export function asConferenceRoom(record: unknown): ConferenceRoom | null {
  const room = fieldsOf(record)
  const id = textOf(room.conversationId)
  if (!id) return null
  const publishedAt = textOf(room.published_at)
  return {
    id,
    name: withoutDirectionOverrides(textOf(room.title)),
    avatar: textOf(room.avatarUrl),
    coverImage: textsOf(room.cover_images)[0] ?? '',
    summary: textOf(room.description),
    links: textsOf(room.links),
    isLive: room.status === 'active',
    publishedAt: Number.isNaN(Date.parse(publishedAt)) ? '' : publishedAt,
    hosts: textsOf(room.host),
    coHosts: textsOf(room.coHost),
    allowRaiseHand: room.allowRaisedHands !== false,
    allowComment: room.allowComments !== false,
    isPrivate: room.isPublic !== true,
  }
}

export function roleIn({ hosts, coHosts }: ConferenceRoom, userId: string) {
  if (hosts.includes(userId)) return 'host'
  return coHosts.includes(userId) ? 'cohost' : 'listener'
}

/** Who is shown until the room has said who is there. */
export function deriveRoomParticipants(
  room: ConferenceRoom,
  known: (userId: string) => { name: string; avatar?: string },
): ConferenceParticipant[] {
  return [...new Set([...room.hosts, ...room.coHosts])].map((userId) => ({
    ...known(userId),
    id: userId,
    userId,
    role: roleIn(room, userId),
    isMuted: false,
  }))
}

const twoDigits = (value: number) => String(value).padStart(2, '0')

export function formatElapsed(seconds: number): string {
  const hours = Math.floor(seconds / 3600)
  const rest = [Math.floor((seconds % 3600) / 60), seconds % 60]
  return (hours > 0 ? [hours, ...rest] : rest).map(twoDigits).join(':')
}

/** An instant as a field for date and time holds it: the device's time, to the minute. */
export function toDateTimeLocalValue(instant: Date | string): string {
  const date = new Date(instant)
  const day = [date.getFullYear(), date.getMonth() + 1, date.getDate()].map(twoDigits).join('-')
  return `${day}T${twoDigits(date.getHours())}:${twoDigits(date.getMinutes())}`
}
