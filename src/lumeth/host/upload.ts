/*
 * Checks a host's file and uploads it under a conversation id made from the uid. A file of a wrong
 * type or size is refused before any other work, and a public picture goes through withoutPosition
 * first.
 */
import { samePersonCheck } from '#core/session/same-person.ts'
import {
  FileTooLargeError,
  FileTypeNotAllowedError,
  UploadStepError,
} from '#uploads/failures/upload-errors.ts'
import { uploadUnchanged } from '#uploads/page-uploads.ts'
import { withoutPosition } from '#uploads/pictures/public-picture.ts'

export const HOST_UPLOAD_MAX_BYTES = 10 * 1024 * 1024

class HostFileTypeError extends FileTypeNotAllowedError {
  override name = 'HostFileTypeError'
}

class HostFileTooLargeError extends FileTooLargeError {
  override name = 'HostFileTooLargeError'
}

const isHostUploadType = (type: string) => type.startsWith('image/') || type === 'application/pdf'

const hostUploadConversationId = (uid: string) => `hostdoc:${uid}`

export function checkHostFile({ type, size }: File): void {
  if (!isHostUploadType(type)) throw new HostFileTypeError()
  // The limit itself is allowed: 10485760 bytes pass, one more does not.
  if (size > HOST_UPLOAD_MAX_BYTES) throw new HostFileTooLargeError()
}

/** A document goes to staff as it is. A public picture shows a home, and must not say where that is. */
export async function uploadHostDocument(
  file: File,
  uid: string,
  { public: isPublic = false } = {},
): Promise<{ attachmentId: string }> {
  checkHostFile(file)
  // Taken before the await below, so that it remembers who began the upload. Somebody else may
  // have signed in while the picture was worked on, and the file must not go out in their session.
  const isSamePerson = samePersonCheck()
  const toSend = isPublic ? await withoutPosition(file) : file
  if (!isSamePerson()) throw new UploadStepError('init', 401)
  return uploadUnchanged(toSend, {
    conversationId: hostUploadConversationId(uid),
    initFields: isPublic ? { public: true } : undefined,
  })
}
