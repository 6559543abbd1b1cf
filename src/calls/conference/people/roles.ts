import type { ConferenceParticipant } from '#live/conference.ts'

export type ConferenceRole = ConferenceParticipant['role']

export const conferenceRoleOrder = ['host', 'cohost', 'speaker', 'listener'] as const

/** Services call those who were there first attendees, and those who come later listeners. */
export const groupOf = (role: ConferenceRole) => (role === 'attendee' ? 'listener' : role)

export const isLeader = (role?: ConferenceRole) => role === 'host' || role === 'cohost'

/** What the viewer may do. */
export interface SelfRole {
  isHost: boolean
  canManage: boolean
  canSpeak: boolean
}

export interface RaisedHandEntry {
  userId: string
  name: string
  avatar?: string
  role: ConferenceRole
}

/** Whoever has a hand raised, the oldest hand first. */
export function deriveRaisedHands(
  raisedHandUserIds: readonly string[],
  participants: readonly ConferenceParticipant[],
): RaisedHandEntry[] {
  const byId = new Map(participants.map((person) => [person.userId, person]))
  return raisedHandUserIds.map((userId) => {
    const { name, avatar, role = 'listener' } = byId.get(userId) ?? {}
    return { userId, name: name || userId, avatar, role }
  })
}

/** What may be done about a person, by their user id. What a screen leaves out is not offered. */
export type Moderation = Partial<
  Record<
    | 'onPromoteToCoHost'
    | 'onPromoteToHost'
    | 'onDemoteToListener'
    | 'onDemoteToCohost'
    | 'onMute'
    | 'onUnmute'
    | 'onLowerHand'
    | 'onBlock'
    | 'onUnblock',
    (userId: string) => void
  >
>

/** What a moderator may do about somebody else, in groups that a line sets apart. */
export function optionsFor(person: ConferenceParticipant, isHost: boolean, on: Moderation) {
  const { role, isMuted, isHandRaised, isBlocked } = person
  const groups = [
    [
      ['makeCohost', !isLeader(role) && on.onPromoteToCoHost],
      ['makeHost', isHost && role === 'cohost' && on.onPromoteToHost],
      ['demoteToListener', isHost && role === 'cohost' && on.onDemoteToListener],
      ['demoteToCohost', isHost && role === 'host' && on.onDemoteToCohost],
    ],
    [
      // Also for the muted: a room does not tell who has unmuted themselves.
      ['mute', on.onMute],
      ['unmute', isMuted && on.onUnmute],
      ['lowerHand', isHandRaised && on.onLowerHand],
    ],
    [isBlocked ? (['unblock', on.onUnblock] as const) : (['block', on.onBlock] as const)],
  ] as const
  return groups
    .map((group) => [...group].flatMap(([name, run]) => (run ? [{ name, run }] : [])))
    .filter((group) => group.length > 0)
}
