import { Camera, ImageOff, Star } from 'lucide-react'
import { type ReactNode, type SyntheticEvent, useEffect, useId, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { ownJourneyApi } from '#account/child/journey-api.ts'
import { maxPersonPhotos, type Person, type PersonPhoto } from '#account/child/records.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { Badge } from '#ui/controls/Badge.tsx'
import { SteadyButton } from '#ui/controls/SteadyButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Spinner } from '#ui/status/Spinner.tsx'
import { MutedText, SectionTitle } from '#ui/text/StyledText.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { useFilePicker } from '#ui/use-file-picker.ts'
import { useWrite } from '#ui/use-write.ts'
import { UploadFailureRef } from '#uploads/failures/UploadFailureRef.tsx'
import { FileTypeNotAllowedError, UploadStepError } from '#uploads/failures/upload-errors.ts'
import {
  bytesToMegabytes,
  reportUploadFailure,
  type UploadFailure,
  uploadFailureText,
} from '#uploads/failures/upload-failure.ts'
import {
  maxJourneyImageBytes,
  uploadJourneyImage,
  useJourneyImageUrl,
  useLoadFailure,
} from '../images.ts'
import { displayNameOf } from '../person.ts'
import { CropPanel } from './CropPanel.tsx'
import { cropSquarePhoto, isImage } from './crop.ts'
import { addingFailure, createGalleryWrites, type ReloadPhotos } from './gallery-writes.ts'
import { PhotoActions } from './PhotoActions.tsx'
import { PhotoLeaveGuard } from './PhotoLeaveGuard.tsx'
import type { PhotosState } from './use-person-photos.ts'

interface PhotoGalleryProps {
  person: Person
  state: PhotosState
  onChanged: ReloadPhotos
}

export function PhotoGallery({
  person,
  state: { status, photos, readAt },
  onChanged,
}: PhotoGalleryProps) {
  const { t, i18n } = useTranslation(['journey', 'common'])
  const { t: common } = useTranslation()
  const titleId = useId()
  const [selectedId, setSelectedId] = useState<string | null>(null)
  const [toCrop, setToCrop] = useState<File | null>(null)
  /** The refusal of a file that this browser cannot read. */
  const [refusal, setRefusal] = useState<UploadFailure | null>(null)
  const adding = useWrite(`new photo of ${person.id}`, {
    about: t('profile.photos.title'),
    // Whoever has left is told once, as the photo itself is gone.
    hasNoWords: true,
    failed(failure) {
      const why = addingFailure(failure)
      return why === 'limit'
        ? t('profile.photos.failed.limit')
        : uploadFailureText(common, why.cause, { tooLarge: t('profile.photos.failed.tooLarge') })
    },
  })
  const changing = useWrite(`photos of ${person.id}`, {
    about: t('profile.photos.title'),
    failed: t('profile.photos.failed.change'),
    hasNoWords: true,
  })
  const isUploading = adding.isStill
  const isChanging = changing.isStill
  const writes = createGalleryWrites(ownJourneyApi(), person.id, onChanged)

  const isCropping = toCrop !== null
  useEffect(() => (isCropping ? holdPage() : undefined), [isCropping])

  const focusKeeper = useKeptFocus(isCropping || isUploading || isChanging)

  function send(picked: File, position: number): void {
    setRefusal(null)
    const isSamePerson = samePersonCheck()
    const cropped = cropSquarePhoto(picked, position).finally(() => setToCrop(null))
    const uploading = cropped.then((file) => {
      if (!isSamePerson()) throw new UploadStepError('init', 401)
      return uploadJourneyImage(file, person.id)
    })
    // Only a trace for support: `adding` tells the family.
    uploading.catch((failure: unknown) => reportUploadFailure('journey-gallery', failure))
    void adding.write(writes.add(uploading))
  }

  const { openFilePicker, fieldProps } = useFilePicker(([file]) => {
    setRefusal(null)
    adding.discard()
    if (isImage(file)) setToCrop(file)
    else send(file, 0.5)
  })

  function refuse(): void {
    setToCrop(null)
    setRefusal(reportUploadFailure('journey-gallery', new FileTypeNotAllowedError()))
  }

  const digits = (value: number) => localizeDigits(value, i18n.language)
  const most = digits(maxPersonPhotos)
  const selected = photos.find(({ id }) => id === selectedId)
  return (
    <Card
      {...focusKeeper}
      role="region"
      aria-labelledby={titleId}
      className="flex flex-col gap-2 outline-none"
    >
      <div className="qu-beside">
        <SectionTitle id={titleId} className="text-body">
          {t('profile.photos.title')}
        </SectionTitle>
        {(status === 'ready' || photos.length > 0) && (
          <Badge>{t('profile.photos.count', { n: digits(photos.length), max: most })}</Badge>
        )}
      </div>
      {status === 'error' && photos.length === 0 && (
        <Notice tone="error" role="alert">
          {t('profile.photos.error')}
        </Notice>
      )}
      <div className="-mx-4 flex items-center gap-2 overflow-x-auto px-4 py-1.5">
        {photos.map((photo) => (
          <PhotoThumb
            key={photo.id}
            photo={photo}
            readAt={readAt}
            name={displayNameOf(person)}
            isSelected={photo === selected}
            onSelect={() => setSelectedId(photo === selected ? null : photo.id)}
          />
        ))}
        <SteadyButton
          disabled={isUploading || isCropping || photos.length >= maxPersonPhotos}
          onClick={() => openFilePicker({ accept: 'image/*' })}
          className="flex min-h-[4.5rem] min-w-20 flex-none flex-col items-center justify-center gap-0.5 rounded-field border border-dashed border-input-border px-1 text-micro font-semibold leading-tight text-teal disabled:opacity-45"
        >
          <Camera aria-hidden="true" size={20} />
          {t(isUploading ? 'profile.photos.uploading' : 'profile.photos.add')}
        </SteadyButton>
        {status === 'ready' && photos.length === 0 && (
          <MutedText className="ms-1">{t('profile.photos.empty')}</MutedText>
        )}
      </div>
      <input type="file" hidden {...fieldProps} />
      {toCrop && (
        <CropPanel
          file={toCrop}
          disabled={isUploading}
          onSend={(position) => send(toCrop, position)}
          onUnreadable={refuse}
          onCancel={() => setToCrop(null)}
        />
      )}
      {isUploading && (
        <Notice role="status" icon={<Spinner />}>
          {t('profile.photos.sending')}
        </Notice>
      )}
      <PhotoLeaveGuard isSending={isUploading} hasFailed={adding.problem !== null} />
      <div>
        <MutedText className="text-caption">
          {t('common:upload.limits.photos', {
            n: most,
            mb: digits(bytesToMegabytes(maxJourneyImageBytes)),
          })}
        </MutedText>
        <MutedText className="text-caption">
          {t(featureFlags.lumeth() ? 'profile.photos.seenInLumeth' : 'profile.photos.private')}
        </MutedText>
      </div>
      {selected && (
        <PhotoActions
          key={selected.id}
          isMain={selected.isMain}
          isFirst={selected === photos[0]}
          isLast={selected === photos[photos.length - 1]}
          disabled={isChanging}
          onMakeMain={() => void changing.write(writes.makeMain(selected.id))}
          onMove={(by) => void changing.write(writes.move(photos, selected.id, by))}
          onDelete={() => void changing.write(writes.remove(selected.id))}
        />
      )}
      {changing.problem && <WarningNotice>{changing.problem}</WarningNotice>}
      {refusal && <UploadNotice failure={refusal} />}
      {adding.problem && <AddingNotice {...adding} />}
    </Card>
  )
}

/**
 * A button that is disabled or goes away takes the keyboard's place with it. After the work, that is
 * the button which began it, or else the card.
 */
function useKeptFocus(isBusy: boolean) {
  const card = useRef<HTMLDivElement>(null)
  const pressed = useRef<HTMLButtonElement>(null)
  useEffect(() => {
    const button = pressed.current
    if (isBusy || !button) return
    for (const target of [button, card.current]) {
      if (document.activeElement === document.body) target?.focus({ preventScroll: true })
    }
  }, [isBusy])
  return {
    ref: card,
    tabIndex: -1,
    onClickCapture({ target }: SyntheticEvent) {
      if (!isBusy) pressed.current = (target as Element).closest('button') ?? pressed.current
    },
  }
}

interface PhotoThumbProps {
  photo: PersonPhoto
  readAt: number
  name: string
  isSelected: boolean
  onSelect: () => void
}

function PhotoThumb({ photo, readAt, name, isSelected, onSelect }: PhotoThumbProps) {
  const { t } = useTranslation('journey')
  const [hasFailed, onFailed] = useLoadFailure(photo.photoRef, readAt)
  const alt = t('profile.photos.alt', { name })
  return (
    <button
      type="button"
      aria-pressed={isSelected}
      onClick={onSelect}
      className={`relative size-[4.5rem] flex-none overflow-hidden rounded-field bg-cream-warm ${isSelected ? 'border-[3px] border-teal' : ''}`}
    >
      {hasFailed ? (
        <ImageOff role="img" aria-label={alt} className="mx-auto text-text-muted" />
      ) : (
        <ThumbPicture photoRef={photo.photoRef} alt={alt} onFailed={onFailed} />
      )}
      {photo.isMain && (
        <span
          role="img"
          aria-label={t('profile.photos.main')}
          className="absolute start-1 top-1 grid size-6 place-items-center rounded-pill bg-card text-sage-text"
        >
          <Star aria-hidden="true" size={14} className="fill-current" />
        </span>
      )}
    </button>
  )
}

function ThumbPicture({
  photoRef,
  alt,
  onFailed,
}: {
  photoRef: string
  alt: string
  onFailed: () => void
}) {
  const url = useJourneyImageUrl(photoRef)
  if (!url) return <span className="sr-only">{alt}</span>
  return (
    <img
      src={url}
      alt={alt}
      decoding="async"
      onError={onFailed}
      className="size-full object-cover"
    />
  )
}

function WarningNotice({ children }: { children: ReactNode }) {
  return (
    <Notice tone="warning" role="alert">
      {children}
    </Notice>
  )
}

function AddingNotice({ failure, isUnsure, problem }: ReturnType<typeof useWrite>) {
  const why = addingFailure(failure)
  if (isUnsure || why === 'limit') return <WarningNotice>{problem}</WarningNotice>
  return <UploadNotice failure={why} />
}

function UploadNotice({ failure }: { failure: UploadFailure }) {
  const { t } = useTranslation('journey')
  const { t: common } = useTranslation()
  const isNotHere = failure.cause === 'notHere'
  return (
    <Notice tone={isNotHere ? 'info' : 'warning'} role={isNotHere ? 'status' : 'alert'}>
      {uploadFailureText(common, failure.cause, {
        tooLarge: t('profile.photos.failed.tooLarge'),
        notHere: t('profile.photos.failed.notHere'),
      })}
      <UploadFailureRef failure={failure} />
    </Notice>
  )
}
