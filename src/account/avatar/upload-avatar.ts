import { authApi, useAuthStore } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { toUploadStepError } from '#uploads/failures/upload-errors.ts'
import { uploadAttachment } from '#uploads/page-uploads.ts'
import { cropAvatar } from './crop-avatar.ts'
import { savePhoto } from './save-profile.ts'

/** The limit that failure texts name. Nothing here compares with it: the service has its own. */
export const AVATAR_MAX_BYTES = 2 * 1024 * 1024

/** Makes a picked file the account's photo. */
export async function uploadAvatar(token: string, userId: string, file: File): Promise<void> {
  const isSamePerson = samePersonCheck()
  const options = { conversationId: `avatar:${userId}`, kind: 'image' }
  const picture = await cropAvatar(file)
  // The upload takes the token of whoever is signed in by then.
  if (!isSamePerson()) return
  const { attachmentId } = await uploadAttachment(picture, options)
  const avatarUrl = `att:${attachmentId}`
  try {
    // The upload may have renewed the session: the new token counts, unless it is somebody else's.
    if (isSamePerson()) await savePhoto(useAuthStore.getState().token ?? token, avatarUrl)
    else await authApi.updateMe(token, { avatarUrl })
  } catch (error) {
    throw toUploadStepError('record', error)
  }
}

export function removeAvatar(token: string): Promise<void> {
  return savePhoto(token, null)
}
