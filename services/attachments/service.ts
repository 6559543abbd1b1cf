/*
 * Takes files through their life: announced, uploaded, completed, attached to a message,
 * downloaded and deleted. Rules that depend on the conversation id are run here before anything is
 * written, while rows, signed addresses and the bytes themselves are left to the storage. Init
 * creates an incomplete row and an upload address; complete requires that the bytes have arrived;
 * attaching and downloading require completion. Each rule refuses by throwing, so the order of the
 * checks decides which refusal a client sees.
 */
import { BASES } from '../ground/config.ts'
import { fileKind, oneOf, optional, text, wholeNumber } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { Refusal, route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'
import { createJourneyStore } from '../journey/store.ts'
import { createPeerFileRules } from '../lumeth/files.ts'
import { createEvidenceRules, isEvidence } from './evidence.ts'
import { type Attachment, createStorage, MEGABYTE } from './storage.ts'

/**
 * Bounds files of whatever kind; profile photos and evidence have lower limits of their own.
 */
const CEILING = 512 * MEGABYTE
const PHOTO_CEILING = 2 * MEGABYTE

/**
 * `completed` and `isPublic` are flags held as 0 or 1. `bytes` may be NULL, which records that a
 * file arrived without being kept. The double key of `attachmentLinks` lets one file belong to
 * several messages.
 */
const schema = `
  CREATE TABLE attachments (
    id TEXT PRIMARY KEY, uid TEXT, conversationId TEXT, contentType TEXT, size INTEGER,
    filename TEXT, kind TEXT, completed INTEGER, isPublic INTEGER
  ) STRICT;
  CREATE TABLE storedFiles (attachmentId TEXT PRIMARY KEY, bytes BLOB) STRICT;
  CREATE TABLE storageTickets (
    ticket TEXT PRIMARY KEY, attachmentId TEXT, method TEXT, expiresAt INTEGER
  ) STRICT;
  CREATE TABLE attachmentLinks (
    attachmentId TEXT, messageId TEXT, PRIMARY KEY (attachmentId, messageId)
  ) STRICT;
`

/**
 * Applies only to ids that begin with "avatar:" and lets others pass. The id must end in the
 * caller's own uid, so nobody can announce a photo for another profile.
 */
function checkProfilePhoto(
  uid: string,
  { conversationId, contentType, size }: Partial<Attachment>,
) {
  if (!conversationId?.startsWith('avatar:')) return
  if (conversationId !== `avatar:${uid}`) throw new Refusal(403, 'This is somebody else')
  if (!contentType?.startsWith('image/')) {
    throw new Refusal(422, 'It must be an image', { reason: 'AVATAR_CONTENT_TYPE_NOT_ALLOWED' })
  }
  // Exactly 2 MB, or 2,097,152 bytes, is still accepted.
  if (Number(size) > PHOTO_CEILING) {
    throw new Refusal(422, 'The file is too large', { reason: 'AVATAR_SIZE_OVER_CEILING' })
  }
}

/** The files that people send, and the storage behind them. */
export function createAttachments(ground: Ground) {
  const { db } = ground
  const storage = createStorage(ground)
  const { find, sign } = storage
  const { childOf } = createJourneyStore(ground)
  const evidence = createEvidenceRules(ground)
  const peerFiles = createPeerFileRules(ground)

  // Compares a "journey:" id with the child found for this person. Ids of other forms pass, since
  // other rules answer for them.
  function checkGuardian(uid: string, conversationId: string): void {
    if (conversationId.startsWith('journey:') && conversationId !== `journey:${childOf(uid)?.id}`) {
      throw new Refusal(403, 'This is the child of somebody else')
    }
  }

  // An unknown id ends in 404 inside `find`, before ownership is compared, so 403 here means that
  // the file exists but someone else sent it.
  const findOwn = (id: string, uid: string) => {
    const attachment = find(id)
    if (attachment.uid !== uid) throw new Refusal(403, 'This belongs to somebody else')
    return attachment
  }

  return {
    base: BASES.uploaderBaseUrl,
    schema,
    routes: [
      route(
        'POST',
        '/attachments/init',
        {
          bearer: true,
          body: {
            conversationId: text(),
            contentType: text(/^[\w.+-]+\/[\w.+-]+(;.*)?$/, 'must be a MIME type'),
            size: wholeNumber(0, Number.MAX_SAFE_INTEGER),
            filename: text(),
            kind: optional(fileKind),
            namespace: optional(oneOf('care-evidence')),
            childRef: optional(text()),
            planItemId: optional(text()),
            public: optional(oneOf(true)),
          },
        },
        ({
          caller,
          body: { namespace, childRef, planItemId, public: isShown, ...file },
          origin,
        }) => {
          // The three evidence fields were split off above because the rest is spread into the
          // `attachments` row, which has no columns for them. The optional `true` becomes 1 or 0
          // for the INTEGER column.
          const body = { ...file, isPublic: isShown ? 1 : 0 }
          peerFiles.checkUpload(caller.uid, body)
          evidence.checkUpload(caller, { namespace, childRef, planItemId }, body)
          checkProfilePhoto(caller.uid, body)
          checkGuardian(caller.uid, body.conversationId)
          // Comes last so that narrower limits answer first: a profile photo of 600 MB gets 422
          // with its reason, not this 413.
          if (body.size > CEILING) throw new Refusal(413, 'The file is too large')
          // Reached only when no rule has thrown, so a refused announcement gets neither a row nor
          // an address.
          return storage.expect({ uid: caller.uid, ...body }, origin)
        },
      ),

      route(
        'POST',
        '/attachments/complete',
        { bearer: true, body: { attachmentId: text() } },
        ({ caller, body }) => {
          const attachment = findOwn(body.attachmentId, caller.uid)
          // Looks for a stored row, not for bytes, so a file whose content was measured but not
          // kept can be completed too.
          if (!storage.hasArrived(attachment.id)) throw new Refusal(409, 'The file has not arrived')
          // Must come before `complete`: a video refused here stays incomplete, and so can be
          // neither attached nor downloaded.
          evidence.checkLength(attachment)
          storage.complete(attachment.id)
        },
      ),

      route(
        'POST',
        '/attachments/:id/attach',
        { bearer: true, params: { id: text() }, body: { messageId: text() } },
        ({ caller, params, body }) => {
          // Only the uploader may attach a file, and only after completing it.
          const { id, completed } = findOwn(params.id, caller.uid)
          if (!completed) throw new Refusal(409, 'The upload is not complete')
          db.put('attachmentLinks', { attachmentId: id, messageId: body.messageId })
        },
      ),

      route(
        'GET',
        '/attachments/:id/download-url',
        { bearer: true, params: { id: text() } },
        ({ caller, params, origin }) => {
          // Uses `find` and not `findOwn`, because people other than the uploader may read a file;
          // the checks below decide who.
          const attachment = find(params.id)
          const { id, completed, conversationId } = attachment
          // A shared photo skips the guardian check alone. The two reader checks still run for it.
          if (!peerFiles.isSharedPhoto(caller.uid, id)) checkGuardian(caller.uid, conversationId)
          peerFiles.checkReader(caller.uid, attachment)
          evidence.checkReader(caller, conversationId)
          // Stands after the access checks, so a caller without access is refused in the same way
          // whether or not the upload was finished.
          if (!completed) throw new Refusal(404, 'There is no such attachment')
          return sign(id, 'GET', origin)
        },
      ),

      route(
        'DELETE',
        '/attachments/:id',
        { bearer: true, params: { id: text() } },
        ({ caller, params }) => {
          const { id, conversationId } = find(params.id)
          // Either parent may remove what the other has sent.
          if (isEvidence(conversationId)) evidence.checkFamily(caller, conversationId)
          else findOwn(id, caller.uid)
          // The row and its bytes live in separate tables and must go together. An address signed
          // earlier stops working as well, since using a ticket looks up the attachment and ends
          // in 404.
          db.run('DELETE FROM attachments WHERE id = ?', id)
          db.run('DELETE FROM storedFiles WHERE attachmentId = ?', id)
        },
      ),

      ...storage.routes,
    ],
  } satisfies Service
}
