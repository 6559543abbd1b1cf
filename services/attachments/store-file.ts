import type { Ground } from '../ground/ground.ts'

/** Stores a file as if this person had uploaded it; the result is its id. */
export function storeFile(
  { db, random }: Ground,
  uid: string,
  conversationId: string,
  { bytes, kind, mime, name }: { bytes: Uint8Array; kind: string; mime: string; name: string },
): string {
  const id = random.id()
  const about = { contentType: mime, size: bytes.length, filename: name, kind }
  db.put('attachments', { id, uid, conversationId, ...about, completed: 1 })
  db.put('storedFiles', { attachmentId: id, bytes })
  return id
}
