import { authApi, useAuthStore } from '#core/session/page-session.ts'
import { toUploadStepError } from '#uploads/failures/upload-errors.ts'
import { uploadAttachment } from '#uploads/page-uploads.ts'
import { cropAvatar } from './crop-avatar.ts'

/** The limit that failure texts name. Nothing here compares with it: the service has its own. */
export const AVATAR_MAX_BYTES = 2 * 1024 * 1024

/** Makes a picked file the account's photo. The account has to be read again afterwards. */
export async function uploadAvatar(token: string, userId: string, file: File): Promise<unknown> {
  const before = useAuthStore.getState().userId
  const options = { conversationId: `avatar:${userId}`, kind: 'image' }
  const { attachmentId } = await uploadAttachment(await cropAvatar(file), options)
  // The upload may have renewed the session, and identity calls don't; but it must be the same one.
  const now = useAuthStore.getState()
  const latest = now.userId === before && now.token ? now.token : token
  try {
    return await authApi.updateMe(latest, { avatarUrl: `att:${attachmentId}` })
  } catch (error) {
    throw toUploadStepError('record', error)
  }
}

export function removeAvatar(token: string): Promise<unknown> {
  return authApi.updateMe(token, { avatarUrl: null })
}
