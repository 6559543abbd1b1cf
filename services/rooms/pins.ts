/*
 * Keeps a room's pinned messages, newest pin first, and notes each pin and its removal in the
 * room's audit. Only the message's id is stored; kind and preview are taken from the chat at each
 * reading, so edits and deletions show at once.
 */
import type { Attachment } from '../chat/attachments.ts'
import { instant } from '../chat/wire.ts'
import type { Ground } from '../ground/ground.ts'
import { type Role, type RoomStore, refuse } from './store.ts'

export const PIN_LIMIT = 10
const PREVIEW_LENGTH = 120

export const pinsSchema = `
  CREATE TABLE roomPins (
    messageId TEXT PRIMARY KEY, roomId TEXT, byUid TEXT, byRole TEXT, at INTEGER
  ) STRICT;
`

interface Pin {
  messageId: string
  byUid: string
  byRole: Role
  at: number
}

/** The messages that a room's team keeps in sight. */
export function createPins({ db, clock }: Ground, rooms: RoomStore) {
  function describe({ messageId, byUid, byRole, at }: Pin) {
    // For a message that is not found, `deletedAt` is undefined rather than null, so the pin is
    // described as "deleted" with an empty preview.
    const { body = '', attachments = '[]', deletedAt } = rooms.chat.message(messageId) ?? {}
    const [file] = JSON.parse(attachments) as Attachment[]
    const kind = deletedAt === null ? (file?.kind ?? 'text') : 'deleted'
    const preview = deletedAt === null ? body.slice(0, PREVIEW_LENGTH) : ''
    return { messageId, kind, preview, byUid, byName: rooms.nameOf(byUid), byRole, at: instant(at) }
  }

  const of = (roomId: string) =>
    db.all<Pin>('SELECT * FROM roomPins WHERE roomId = ? ORDER BY at DESC', roomId).map(describe)

  return {
    of,

    add(roomId: string, byUid: string, messageId: string, at = clock.now()): void {
      // The tenth pin goes in while nine are there; the next is refused.
      if (of(roomId).length >= PIN_LIMIT) throw refuse(409, 'PIN_LIMIT', 'There are enough pins')
      // The role is stored as it is now, so a later change of role does not alter the pin.
      db.put('roomPins', {
        messageId,
        roomId,
        byUid,
        byRole: rooms.standingOf(roomId, byUid).role,
        at,
      })
      rooms.audit(roomId, byUid, 'room.pin.add', { at })
    },

    remove(roomId: string, byUid: string, messageId: string): void {
      const sql = 'DELETE FROM roomPins WHERE roomId = ? AND messageId = ?'
      // Audited only if a row went, so removing a pin twice leaves one entry.
      if (db.run(sql, roomId, messageId) > 0) rooms.audit(roomId, byUid, 'room.pin.remove')
    },
  }
}

export type Pins = ReturnType<typeof createPins>
