import { useEffect, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { initialsOf } from '#account/avatar/initials.ts'
import { PhotoControls } from '#account/avatar/PhotoControls.tsx'
import { saveProfile } from '#account/avatar/save-profile.ts'
import { useAccountPhoto } from '#account/avatar/use-account-photo.ts'
import { useIdentityMe } from '#core/cache/identity.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { accountDisplayName } from '#core/people/account-name.ts'
import { currentAccessToken } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { fieldInputClass } from '#ui/controls/field-classes.ts'
import { toast } from '#ui/toast.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import { uploadRefLabel } from '#uploads/failures/upload-failure.ts'
import { SettingsSheet, type SheetProps } from '../page/SettingsSheet.tsx'

/** Name and photo. What is typed stays while the sheet is closed, until it is saved. */
export function ProfileSheet(sheet: SheetProps) {
  const { t } = useTranslation('settings')
  const { t: common } = useTranslation()
  const id = useId()
  const savedName = accountDisplayName(useIdentityMe().data)
  const [edited, setEdited] = useState<string | null>(null)
  const { busy: isSaving, alone } = useOneAtATime()
  const name = edited ?? savedName
  const isEdited = name !== savedName
  useEffect(() => (isEdited ? holdPage() : undefined), [isEdited])

  const photo = useAccountPhoto('settings-avatar', {
    onUploaded: () => toast.success(t('v1.savedToast')),
    onUploadFailed: (failure): void =>
      toast.error(photo.failureText(failure), { description: uploadRefLabel(common, failure) }),
    onRemoveFailed: () => toast.error(t('errors.title')),
  })

  async function save() {
    const token = currentAccessToken()
    if (!token || !name.trim()) return
    const isSamePerson = samePersonCheck()
    try {
      await saveProfile(token, { displayName: name.trim() })
      setEdited((typedSince) => (typedSince === name ? null : typedSince))
      if (isSamePerson()) toast.success(t('v1.savedToast'))
    } catch {
      if (isSamePerson()) toast.error(t('errors.title'))
    }
  }

  return (
    <SettingsSheet {...sheet} title={t('v1.profileKind')} note={t('v1.nameHelp')} hideNote>
      <div className="pt-1">
        <PhotoControls
          photo={photo}
          fallback={initialsOf(savedName) || '·'}
          say={(text) => t(`v1.${text}`)}
        />
      </div>
      <FieldHint>{t('v1.photoNote')}</FieldHint>
      <form
        className="flex flex-col gap-2 pt-2"
        onSubmit={(event) => {
          event.preventDefault()
          void alone(save)
        }}
      >
        <FieldLabel htmlFor={id}>{t('v1.nameLabel')}</FieldLabel>
        <input
          id={id}
          type="text"
          autoComplete="name"
          aria-describedby={`${id}-hint`}
          value={name}
          className={`${fieldInputClass()} [unicode-bidi:plaintext]`}
          onChange={(event) => setEdited(event.target.value)}
        />
        <FieldHint id={`${id}-hint`}>{t('v1.nameHelp')}</FieldHint>
        <AppButton
          type="submit"
          variant="brand"
          size="lg"
          block
          busy={isSaving}
          disabled={!name.trim()}
          className="mt-3"
        >
          {t('v1.save')}
        </AppButton>
      </form>
    </SettingsSheet>
  )
}
