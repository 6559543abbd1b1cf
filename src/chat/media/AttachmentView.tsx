/*
 * Chooses how one attachment of a message is drawn: as a picture, a video, a voice note, a file
 * card, or a notice while it loads or after it failed. The address comes from
 * `useAttachmentAddress`, the facts about the attachment from its kind and metadata. Failure is
 * settled first, then voice notes, then the wait for an address, so that the previews and the file
 * card always receive one. A video that cannot be drawn reports back and turns into the failure
 * notice.
 */
import { File, FileText, ImageOff, Video } from 'lucide-react'
import { type CSSProperties, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { MessageAttachment } from '#core/records/message.ts'
import { lookUp } from '#lib/look-up.ts'
import { mergeClassNames } from '#ui/class-names.ts'
import {
  attachmentFileName,
  isAttachmentLost,
  isVoiceLike,
  pictureRatio,
  voiceDuration,
} from './attachment-facts.ts'
import {
  attachmentFileKind,
  fileKindColours,
  fileTypeLabel,
  formatFileSize,
} from './file-labels.ts'
import { mediaBoxClass } from './media-box.ts'
import { PicturePreview } from './PicturePreview.tsx'
import { useAttachmentAddress } from './use-attachment-address.ts'
import { VideoPreview } from './VideoPreview.tsx'
import { VoiceNotePlayer } from './voice/VoiceNotePlayer.tsx'

interface AttachmentViewProps {
  attachment: MessageAttachment
  onPreviewClick?: (address: string, type: 'image' | 'video') => void
  isOwn?: boolean
  /** Lets a voice note begin by itself. */
  autoPlay?: boolean
}

/** A notice takes the place of what it stands for, so that nothing in the chat moves. */
function noticeBox(attachment: MessageAttachment) {
  // Asked before the kinds below, as a voice note can arrive as a 'file': one with a `durationMs`
  // of 2500 gets the low row of a player, not the taller one of a file card.
  if (isVoiceLike(attachment)) return { className: 'min-h-10 flex-row gap-3 text-start' }
  if (attachment.kind === 'video') return { className: `${mediaBoxClass} flex aspect-video` }
  if (attachment.kind !== 'image')
    return { className: 'min-h-[3.75rem] flex-row gap-3 py-2 text-start' }
  // The same ratio as in `PicturePreview`, so the box keeps its height when the picture replaces
  // the notice.
  return {
    className: `${mediaBoxClass} flex`,
    style: { aspectRatio: pictureRatio(attachment) },
  }
}

/**
 * Gives a translation key, not the text itself; the caller passes it through `t`.
 */
function failureText(attachment: MessageAttachment) {
  if (attachment.kind === 'image') return 'media.failedImage'
  if (attachment.kind === 'video') return 'media.failedVideo'
  return isVoiceLike(attachment) ? 'voice.loadFailed' : 'media.failedFile'
}

export function AttachmentView({
  attachment,
  onPreviewClick,
  isOwn = false,
  autoPlay = false,
}: AttachmentViewProps) {
  const { t } = useTranslation('chat')
  const { address, isRefused } = useAttachmentAddress(attachment)
  // Set only by a video that gave up. Nothing sets it back, so the notice stays for as long as
  // this component is mounted.
  const [hasFailed, setFailed] = useState(false)
  const { kind, meta } = attachment

  // An attachment is lost when it has neither a file id nor a carried address that may be used.
  // This comes before the check for a missing address, which would otherwise show such an
  // attachment as still loading.
  if (hasFailed || isRefused || isAttachmentLost(attachment)) {
    return (
      <AttachmentNotice
        {...noticeBox(attachment)}
        kind={kind}
        title={t(failureText(attachment))}
        detail={t('media.fileUnavailable')}
      />
    )
  }
  // Stands before the check for an address on purpose of order: the player is drawn even while
  // `address` is missing, and a voice note therefore never shows the loading notice.
  if (isVoiceLike(attachment)) {
    return (
      <VoiceNotePlayer
        src={address}
        duration={voiceDuration(attachment)}
        isOwn={isOwn}
        autoPlay={autoPlay}
      />
    )
  }
  if (!address) {
    const title = t('media.loadingAttachment')
    return <AttachmentNotice {...noticeBox(attachment)} kind={kind} title={title} />
  }

  if (kind === 'image') return <PicturePreview {...{ attachment, address, onPreviewClick }} />
  if (kind === 'video') {
    return (
      <VideoPreview {...{ attachment, address, onPreviewClick }} onFailed={() => setFailed(true)} />
    )
  }
  // Whatever is left is offered as a file. The name can be empty when an address ends in a slash,
  // hence `||` and not `??`.
  return (
    <FileCard
      name={attachmentFileName(attachment) || t('media.attachment')}
      mime={typeof meta.mime === 'string' ? meta.mime : null}
      size={meta.size}
      address={address}
      // Other people's bubbles are cards themselves.
      className={isOwn ? undefined : 'border-0 bg-transparent p-0'}
    />
  )
}

const ICONS = { video: Video, image: ImageOff }

interface AttachmentNoticeProps {
  kind: string
  title: string
  detail?: string
  className?: string
  style?: CSSProperties
}

/** Stands where an attachment will be, or would have been. */
function AttachmentNotice({ kind, title, detail, className, style }: AttachmentNoticeProps) {
  // Kinds without an icon of their own, such as 'file', get the general one.
  const Icon = lookUp(ICONS, kind) ?? File
  return (
    <div
      style={style}
      className={mergeClassNames(
        'flex max-w-full flex-col items-center justify-center gap-1 rounded-sm bg-cream-warm p-3 text-center text-small text-text-secondary',
        className,
      )}
    >
      <Icon aria-hidden="true" size={24} className="flex-none text-text-muted" />
      <div>
        <p>{title}</p>
        {detail && <p className="text-caption text-text-muted">{detail}</p>}
      </div>
    </div>
  )
}

interface FileCardProps {
  name: string
  mime?: string | null
  size?: number | null
  address: string
  className?: string
}

function FileCard({ name, mime, size, address, className }: FileCardProps) {
  const { t } = useTranslation('chat')
  // An unknown size gives an empty text, which `filter` drops so that no separator is left over:
  // 'report.docx' with 1536 bytes reads "Word · 2 KB", without a size just "Word".
  const details = [fileTypeLabel(name, mime, t), formatFileSize(size)].filter(Boolean)
  return (
    <a
      href={address}
      download={name}
      target="_blank"
      rel="noopener noreferrer"
      title={name}
      className={mergeClassNames(
        'flex w-fit min-w-0 max-w-full items-center gap-3 rounded-field border border-hairline bg-card px-3 py-2.5 text-text',
        className,
      )}
    >
      <span
        className={mergeClassNames(
          'grid size-10 flex-none place-items-center rounded-sm',
          fileKindColours[attachmentFileKind(name, mime)],
        )}
      >
        <FileText aria-hidden="true" size={20} />
      </span>
      <span dir="ltr" className="min-w-0 rtl:text-right">
        <span className="block truncate text-small font-semibold">{name}</span>
        <span className="block text-micro text-text-muted">{details.join(' · ')}</span>
      </span>
    </a>
  )
}
