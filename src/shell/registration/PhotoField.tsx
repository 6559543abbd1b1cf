import { UserRound } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { initialsOf } from '#account/avatar/initials.ts'
import { PhotoControls } from '#account/avatar/PhotoControls.tsx'
import { useAccountPhoto } from '#account/avatar/use-account-photo.ts'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { UploadFailureRef } from '#uploads/failures/UploadFailureRef.tsx'
import type { UploadFailure } from '#uploads/failures/upload-failure.ts'

interface PhotoFieldProps {
  /** The name as it stands in the form, for the initials. */
  name: string
}

/** The account's photo. It is stored as soon as it is picked, whatever becomes of the form. */
export function PhotoField({ name }: PhotoFieldProps) {
  const { t } = useTranslation('auth')
  const [failure, setFailure] = useState<UploadFailure | null>(null)
  const photo = useAccountPhoto('account-setup-avatar', {
    onPicked: () => setFailure(null),
    onUploadFailed: setFailure,
  })
  return (
    <div className="flex flex-col gap-2">
      <PhotoControls
        photo={photo}
        fallback={initialsOf(name) || <UserRound aria-hidden="true" />}
        say={(text) => t(`setup2.${text}`)}
      />
      {failure ? (
        <div>
          <FieldHint error>{photo.failureText(failure)}</FieldHint>
          <UploadFailureRef failure={failure} />
        </div>
      ) : (
        <FieldHint>{t('setup2.photoNote')}</FieldHint>
      )}
    </div>
  )
}
