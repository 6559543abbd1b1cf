import type { CallRecord } from '#core/records/call.ts'
import type { ConferenceParticipant } from '#live/conference.ts'
import { invitedPeople } from '../records.ts'

export interface GroupPerson {
  userId: string
  /** What the room or the call says that the person is called. */
  name?: string
  state: 'joined' | 'ringing' | 'declined'
  isMuted: boolean
}

export interface Answers {
  declined: readonly string[]
  /** No longer rung: they did not answer in time, or have been here and left. */
  gone: readonly string[]
}

/** Everybody but the person themselves: who is there, then who was rung. */
export function otherPeople(
  call: CallRecord,
  me: string,
  present: readonly ConferenceParticipant[],
  { declined, gone }: Answers,
): GroupPerson[] {
  const joined = present.map(
    ({ userId, name, isMuted }): GroupPerson => ({ userId, name, isMuted, state: 'joined' }),
  )
  const notAwaited = new Set([me, ...gone, ...joined.map(({ userId }) => userId)])
  const rung = invitedPeople(call)
    .filter((userId) => !notAwaited.has(userId))
    .map(
      (userId): GroupPerson => ({
        userId,
        name: userId === call.caller?.uid ? call.caller.name : undefined,
        isMuted: false,
        state: declined.includes(userId) ? 'declined' : 'ringing',
      }),
    )
  return [...joined, ...rung]
}

const TILE_GAP = 10

/** Square tiles, in as many columns as keep the whole about square. */
export function videoGrid(tiles: number) {
  const columns = Math.min(4, Math.max(1, Math.ceil(Math.sqrt(tiles))))
  const tileWidth = tiles <= 2 ? 320 : 240
  return { columns, gap: TILE_GAP, maxWidth: columns * tileWidth + (columns - 1) * TILE_GAP }
}
