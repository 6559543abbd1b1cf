import { ImagePlus, X } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useAuthStore } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { useFilePicker } from '#ui/use-file-picker.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import {
  bytesToMegabytes,
  reportUploadFailure,
  uploadFailureText,
  uploadRefLabel,
} from '#uploads/failures/upload-failure.ts'
import { PhotoTile } from '../parts/PhotoGrid.tsx'
import { Labelled } from './FormParts.tsx'
import { HOST_PHOTO_LIMIT } from './listing.ts'
import { HOST_UPLOAD_MAX_BYTES, uploadHostDocument } from './upload.ts'

interface HomePhotosProps {
  photoRefs: string[]
  /** When an upload ends, the list may be another than when it began. */
  onChange: (change: (photoRefs: string[]) => string[]) => void
}

export function HomePhotos({ photoRefs, onChange }: HomePhotosProps) {
  const { t, i18n } = useTranslation('lumeth')
  const { t: common } = useTranslation()
  const uid = useAuthStore(({ userId }) => userId)
  const { busy, alone } = useOneAtATime()
  const mb = localizeDigits(bytesToMegabytes(HOST_UPLOAD_MAX_BYTES), i18n.language)

  const { openFilePicker, fieldProps } = useFilePicker(([file]) =>
    alone(async () => {
      const isSamePerson = samePersonCheck()
      if (!uid) return
      try {
        const { attachmentId } = await uploadHostDocument(file, uid, { public: true })
        if (isSamePerson()) onChange((refs) => [...refs, attachmentId])
      } catch (error) {
        if (!isSamePerson()) return
        const failure = reportUploadFailure('host-home-photo', error)
        toast.error(uploadFailureText(common, failure.cause, {}, { mb }), {
          description: uploadRefLabel(common, failure),
        })
      }
    }),
  )

  return (
    <Labelled label={t('host.home.photos')}>
      <MutedText>{t('host.home.photoNote')}</MutedText>
      <MutedText>
        {common('upload.limits.photos', { n: localizeDigits(HOST_PHOTO_LIMIT, i18n.language), mb })}
      </MutedText>
      <div className="mt-2 grid grid-cols-3 gap-2">
        {photoRefs.map((photoRef) => (
          <div key={photoRef} className="relative">
            <PhotoTile photoRef={photoRef} />
            <IconButton
              aria-label={t('host.home.removePhoto')}
              className="absolute end-0 top-0 hover:bg-transparent"
              onClick={() => onChange((refs) => refs.filter((one) => one !== photoRef))}
            >
              <X aria-hidden="true" size={28} className="rounded-pill bg-card p-1.5 shadow-float" />
            </IconButton>
          </div>
        ))}
        {photoRefs.length < HOST_PHOTO_LIMIT && (
          <button
            type="button"
            aria-disabled={busy || !uid}
            onClick={() => !busy && uid && openFilePicker({ accept: 'image/*' })}
            className="flex aspect-square flex-col items-center justify-center gap-1 rounded-field border-[1.5px] border-dashed border-input-border p-1 text-small font-semibold leading-tight text-teal hover:bg-cream-warm"
          >
            {busy ? <Spinner /> : <ImagePlus aria-hidden="true" size={22} />}
            {t(busy ? 'host.home.uploading' : 'host.home.addPhoto')}
          </button>
        )}
      </div>
      <input type="file" hidden {...fieldProps} />
    </Labelled>
  )
}
