/*
 * Gives a component the account's photo address, a busy flag and the two actions that change the
 * photo. Both actions read the token when called and take a same-person check before their first
 * wait, so that a result arriving after a change of person reaches no listener. Failure text is
 * made separately, from the failure that the listener was handed.
 */
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useIdentityMe } from '#core/cache/identity.ts'
import { currentAccessToken } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { localizeDigits } from '#ui/time/format.ts'
import {
  bytesToMegabytes,
  reportUploadFailure,
  type UploadFailure,
  uploadFailureText,
} from '#uploads/failures/upload-failure.ts'
import { AVATAR_MAX_BYTES, removeAvatar, uploadAvatar } from './upload-avatar.ts'

interface PhotoListeners {
  onPicked?: () => void
  onUploaded?: () => void
  onUploadFailed: (failure: UploadFailure) => void
  onRemoveFailed?: () => void
}

/** Changes the account's photo. The surface names the screen in the trace of a failure. */
export function useAccountPhoto(surface: string, listeners: PhotoListeners) {
  const { t, i18n } = useTranslation()
  const me = useIdentityMe().data
  const [isBusy, setBusy] = useState(false)

  async function upload(file: File) {
    const token = currentAccessToken()
    if (!token || !me?.uid) return
    const isSamePerson = samePersonCheck()
    setBusy(true)
    listeners.onPicked?.()
    try {
      await uploadAvatar(token, me.uid, file)
      if (isSamePerson()) listeners.onUploaded?.()
    } catch (error) {
      // The report is an argument of the listener's call, so it too is skipped for another person.
      if (isSamePerson()) listeners.onUploadFailed(reportUploadFailure(surface, error))
    }
    // The flag is cleared whoever is signed in by now, or `remove` would stay blocked.
    setBusy(false)
  }

  async function remove() {
    const token = currentAccessToken()
    if (!token || isBusy) return
    const isSamePerson = samePersonCheck()
    setBusy(true)
    try {
      await removeAvatar(token)
    } catch {
      if (isSamePerson()) listeners.onRemoveFailed?.()
    }
    setBusy(false)
  }

  const mb = localizeDigits(bytesToMegabytes(AVATAR_MAX_BYTES), i18n.language)
  const failureText = ({ cause }: UploadFailure) => uploadFailureText(t, cause, {}, { mb })

  return { address: me?.avatarUrl, isBusy, upload, remove, failureText }
}
