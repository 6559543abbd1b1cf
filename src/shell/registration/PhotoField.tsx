import { UserRound } from 'lucide-react'
import { type ChangeEvent, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { initialsOf } from '#account/avatar/initials.ts'
import { AVATAR_MAX_BYTES, removeAvatar, uploadAvatar } from '#account/avatar/upload-avatar.ts'
import { invalidateIdentityMe } from '#core/cache/identity.ts'
import type { IdentityMe } from '#core/session/auth-client.ts'
import { currentAccessToken } from '#core/session/page-session.ts'
import { Avatar, AvatarFallback, AvatarImage } from '#ui/avatar/Avatar.tsx'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { UploadFailureRef } from '#uploads/failures/UploadFailureRef.tsx'
import {
  bytesToMegabytes,
  reportUploadFailure,
  type UploadFailure,
  uploadFailureText,
} from '#uploads/failures/upload-failure.ts'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'

interface PhotoFieldProps {
  me: IdentityMe | undefined
  /** As it stands in the form; gives the initials. */
  name: string
}

/** The account's photo. It is stored as soon as it is picked, whatever becomes of the form. */
export function PhotoField({ me, name }: PhotoFieldProps) {
  const { t, i18n } = useTranslation('auth')
  const { t: common } = useTranslation()
  const picker = useRef<HTMLInputElement>(null)
  const [isBusy, setBusy] = useState(false)
  const [failure, setFailure] = useState<UploadFailure | null>(null)
  const url = useAssetUrl(me?.avatarUrl)
  const hasPhoto = Boolean(me?.avatarUrl)

  async function pick(event: ChangeEvent<HTMLInputElement>) {
    const file = event.target.files?.[0]
    // Or the same file could not be picked again.
    event.target.value = ''
    const token = currentAccessToken()
    if (!file || !token || !me?.uid) return
    setBusy(true)
    setFailure(null)
    try {
      await uploadAvatar(token, me.uid, file)
      await invalidateIdentityMe()
    } catch (error) {
      setFailure(reportUploadFailure('account-setup-avatar', error))
    }
    setBusy(false)
  }

  async function remove() {
    const token = currentAccessToken()
    if (!token || isBusy) return
    setBusy(true)
    try {
      await removeAvatar(token)
      await invalidateIdentityMe()
    } catch {
      // The photo is still there to be seen.
    }
    setBusy(false)
  }

  const pickText = hasPhoto
    ? t('setup2.changePhoto')
    : `${t('setup2.addPhoto')} ${t('setup2.optional')}`
  return (
    <div className="flex flex-col gap-2">
      <div className="flex items-center gap-3">
        <span className="relative flex-none">
          <Avatar size={64} tone="neutral">
            {url && <AvatarImage src={url} />}
            <AvatarFallback>{initialsOf(name) || <UserRound aria-hidden="true" />}</AvatarFallback>
          </Avatar>
          {isBusy && (
            <span className="absolute inset-0 grid place-items-center rounded-pill bg-scrim text-on-dark">
              <Spinner />
            </span>
          )}
        </span>
        <input
          ref={picker}
          type="file"
          accept="image/*"
          hidden
          onChange={(event) => void pick(event)}
        />
        <AppButton disabled={isBusy} onClick={() => picker.current?.click()}>
          {isBusy ? t('setup2.uploading') : pickText}
        </AppButton>
        {hasPhoto && !isBusy && (
          <AppButton variant="text" onClick={() => void remove()}>
            {t('setup2.removePhoto')}
          </AppButton>
        )}
      </div>
      {failure ? (
        <div>
          <FieldHint error>
            {uploadFailureText(
              common,
              failure.cause,
              {},
              {
                mb: localizeDigits(bytesToMegabytes(AVATAR_MAX_BYTES), i18n.language),
              },
            )}
          </FieldHint>
          <UploadFailureRef failure={failure} />
        </div>
      ) : (
        <FieldHint>{t('setup2.photoNote')}</FieldHint>
      )}
    </div>
  )
}
