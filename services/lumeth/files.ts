/*
 * Checks uploads and reads of a host's files, which are recognised by a conversation id made of
 * the prefix and the host's uid. Other conversation ids pass, except that they may not be marked
 * public.
 */
import { Malformed } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal } from '../ground/router.ts'
import { createLumethStore } from './store.ts'

const PREFIX = 'hostdoc:'
/**
 * The ceiling itself is still accepted: 10,485,760 bytes pass and one more gives 413.
 */
const CEILING = 10 * 1024 * 1024

interface File {
  conversationId: string
  contentType: string
  size: number
  kind?: string | null
  isPublic?: number | null
}

export const hostPlaceOf = (uid: string) => PREFIX + uid

/** Who may send and see a host's files, and the photos of another family's child. */
export function createPeerFileRules(ground: Ground) {
  const { db } = ground
  const store = createLumethStore(ground)
  const foreign = () => new Refusal(403, 'This belongs to somebody else')

  return {
    checkUpload(uid: string, { conversationId, contentType, size, kind, isPublic }: File): void {
      if (!conversationId.startsWith(PREFIX)) {
        if (isPublic) throw new Malformed('public', 'is only for the photos of a home')
        return
      }
      if (kind) throw new Malformed('kind', 'is not given for the files of a host')
      if (conversationId !== hostPlaceOf(uid)) throw foreign()
      // Images pass whether public or not, a PDF only as a private document; a public PDF gets
      // 415.
      const isTaken =
        contentType.startsWith('image/') || (contentType === 'application/pdf' && !isPublic)
      if (!isTaken) throw new Refusal(415, 'Files of this type are not taken')
      if (size > CEILING) throw new Refusal(413, 'The file is too large')
    },

    checkReader(uid: string, { conversationId, isPublic }: File): void {
      // A public host file passes for every reader here, and a private one only for its host.
      const isDocument = conversationId.startsWith(PREFIX) && !isPublic
      if (isDocument && conversationId !== hostPlaceOf(uid)) throw foreign()
    },

    /** Only the gallery is shown to others, and never the picture of a medicine box. */
    isSharedPhoto(uid: string, attachmentId: string): boolean {
      const sql = 'SELECT personId FROM personPhotos WHERE photoRef = ?'
      const personId = db.get<{ personId: string }>(sql, attachmentId)?.personId
      // A photo that belongs to no person is refused before links and windows are looked at.
      if (!personId) return false
      const hosted = store.windowsWhere('hostUid = ? AND personId = ?', uid, personId)
      return store.isConnected(uid, personId) || hosted.some(store.isCardOpen)
    },

    // One unfinished, foreign or wrongly public file fails the whole list. An empty list passes,
    // so a caller that needs files has to count them first.
    areOwn: (uid: string, ids: string[], as: 'public' | 'private') =>
      ids.every((id) =>
        db.get(
          'SELECT 1 FROM attachments WHERE id = ? AND conversationId = ? AND completed AND isPublic = ?',
          id,
          hostPlaceOf(uid),
          Number(as === 'public'),
        ),
      ),
  }
}
