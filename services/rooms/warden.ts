/*
 * Lets a chat ask a room for a member's role, leave to write and wish for notices. The room must
 * exist when the warden is made; after that, each question goes to the room store anew.
 */
import type { Warden } from '../chat/warden.ts'
import type { Ground } from '../ground/ground.ts'
import { type RoomStore, refuse } from './store.ts'

/** How a room's rules hold in its chat. */
export function wardenOfRoom(
  { db, clock }: Ground,
  rooms: RoomStore,
  roomId: string,
): Warden | undefined {
  if (!rooms.find(roomId)) return undefined

  const lastWroteAt = (uid: string) =>
    db.get<{ at: number | null }>(
      'SELECT max(createdAt) AS at FROM messages WHERE conversationId = ? AND senderId = ?',
      roomId,
      uid,
    )?.at ?? Number.NEGATIVE_INFINITY

  return {
    path: `/rooms/${roomId}`,

    roleOf: (uid) => rooms.standingOf(roomId, uid).role,

    checkWriter(uid, writes) {
      const { room, standing, role } = rooms.enter(roomId, uid)
      // Comes before the role, so a paused member of the team is refused too. The role then lifts
      // both read-only and slow mode.
      if (rooms.pauseOf(standing)) throw refuse(403, 'ROOM_RESTRICTED', 'Your posting is paused')
      if (role) return
      if (room.readOnly) throw refuse(403, 'ROOM_READ_ONLY', 'Only the team writes here now')
      if (writes !== 'message' || room.slowModeSeconds === 0) return
      // With 30 seconds, a message at 100000 blocks the next until 130000, when it passes. A first
      // message passes too: max() gives null, read as minus infinity.
      if (lastWroteAt(uid) + room.slowModeSeconds * 1000 > clock.now()) {
        throw refuse(429, 'ROOM_SLOW_MODE', 'Wait a little before your next message')
      }
    },

    wantsNotice(uid, isMentioned) {
      const { notifyLevel } = rooms.standingOf(roomId, uid)
      return notifyLevel === 'all' || (notifyLevel === 'mentions' && isMentioned)
    },
  }
}
