import { listOf } from '#lib/readers.ts'
import type { RoomList } from '#realtime/sockets/conversation-service.ts'
import { asConferenceRoom, type ConferenceRoom } from './record.ts'

/** No request gives one room's record: the list is read on until it turns up. */
export async function findRoom(
  roomId: string,
  readPage: (cursor?: string) => Promise<RoomList>,
): Promise<ConferenceRoom | null> {
  // A cursor that comes again would never end.
  const cursors = new Set<string | undefined>([undefined])
  for (const cursor of cursors) {
    const { rooms, hasMore, nextCursor } = await readPage(cursor)
    const room = listOf(rooms, asConferenceRoom).find(({ id }) => id === roomId)
    if (room) return room
    if (hasMore && nextCursor) cursors.add(nextCursor)
  }
  return null
}
