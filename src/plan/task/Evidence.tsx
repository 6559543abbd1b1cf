import { Image, Video } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { RowTile } from '#ui/lists/ListRow.tsx'
import { ProgressBar } from '#ui/status/ProgressBar.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { useFilePicker } from '#ui/use-file-picker.ts'
import { UploadFailureRef } from '#uploads/failures/UploadFailureRef.tsx'
import {
  bytesToMegabytes,
  type UploadFailure,
  uploadFailureText,
} from '#uploads/failures/upload-failure.ts'
import { FinePrint } from '../Parts.tsx'
import { EVIDENCE_LIMITS, evidenceKindOf } from './task-evidence.ts'
import type { TaskAttachment } from './use-task-completion.ts'

type Kind = keyof typeof EVIDENCE_LIMITS

export const evidenceIcons = {
  image: <Image aria-hidden="true" size={20} />,
  video: <Video aria-hidden="true" size={20} />,
}

const limitOf = (kind: Kind, language: string) =>
  localizeDigits(bytesToMegabytes(EVIDENCE_LIMITS[kind]), language)

export function EvidencePickers({ onPick }: { onPick(file: File): void }) {
  const { t, i18n } = useTranslation()
  const [photoMb, videoMb] = [limitOf('image', i18n.language), limitOf('video', i18n.language)]
  return (
    <>
      <div className="grid grid-cols-2 gap-2">
        <Picker kind="image" onPick={onPick} />
        <Picker kind="video" onPick={onPick} />
      </div>
      <FinePrint data-testid="task-evidence-limits">
        {t('upload.limits.photoOrVideo', { photoMb, videoMb })}
      </FinePrint>
    </>
  )
}

function Picker({ kind, onPick }: { kind: Kind; onPick(file: File): void }) {
  const { t } = useTranslation('plan')
  const { openFilePicker, fieldProps } = useFilePicker(([file]) => onPick(file))
  return (
    <>
      <AppButton className="px-2" onClick={() => openFilePicker({ accept: `${kind}/*` })}>
        {evidenceIcons[kind]}
        {t(kind === 'video' ? 'task.addVideo' : 'task.addPhoto')}
      </AppButton>
      <input type="file" hidden {...fieldProps} />
    </>
  )
}

interface EvidenceAttachmentRowProps {
  attachment: TaskAttachment
  onRemove(): void
  onRetry(): void
}

export function EvidenceAttachmentRow({
  attachment,
  onRemove,
  onRetry,
}: EvidenceAttachmentRowProps) {
  const { t, i18n } = useTranslation('plan', { keyPrefix: 'task' })
  const kind = evidenceKindOf(attachment.file)
  const hasFailed = attachment.state === 'failed'
  return (
    <div className="flex flex-wrap items-center justify-end gap-x-3 gap-y-2 rounded-field border border-hairline p-3">
      <RowTile tone={hasFailed ? 'error' : 'sage'} className="self-start">
        {evidenceIcons[kind]}
      </RowTile>
      <div className={`min-w-0 flex-1 ${hasFailed ? 'basis-3/4' : ''}`}>
        <p className="qu-cut font-medium leading-tight">
          <bdi>{withoutDirectionOverrides(attachment.file.name)}</bdi>
        </p>
        {attachment.state === 'uploading' && (
          <>
            <MutedText className="tabular-nums">
              {t('uploading')}{' '}
              {(attachment.percent / 100).toLocaleString(i18n.language, { style: 'percent' })}
            </MutedText>
            <ProgressBar
              aria-label={t('uploading')}
              className="mt-1"
              value={attachment.percent}
              total={100}
            />
          </>
        )}
        {attachment.state === 'ready' && <MutedText role="status">{t('ready')}</MutedText>}
        {hasFailed && <Failure kind={kind} failure={attachment.failure} />}
      </div>
      {hasFailed && (
        <AppButton size="sm" onClick={onRetry}>
          {t('retry')}
        </AppButton>
      )}
      <AppButton variant="text" size="sm" onClick={onRemove}>
        {t('remove')}
      </AppButton>
    </div>
  )
}

function Failure({ kind, failure }: { kind: Kind; failure: UploadFailure }) {
  const { t, i18n } = useTranslation()
  const mb = limitOf(kind, i18n.language)
  const overrides = {
    tooLarge: kind === 'video' ? t('upload.failed.tooLargeVideo', { mb }) : undefined,
    type: t('upload.failed.typeMedia'),
  }
  return (
    <>
      <FieldHint error>{uploadFailureText(t, failure.cause, overrides, { mb })}</FieldHint>
      <UploadFailureRef failure={failure} />
    </>
  )
}
