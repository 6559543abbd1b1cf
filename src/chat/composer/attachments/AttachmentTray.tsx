import { FileText, X } from 'lucide-react'
import { memo } from 'react'
import { useTranslation } from 'react-i18next'
import { localizeDigits } from '#ui/time/format.ts'
import { attachmentFileKind, fileKindColours, formatFileSize } from '../../media/file-labels.ts'
import { removeAttachment } from './attachment-tray.ts'
import type { PendingAttachment } from './pending-attachments.ts'

interface AttachmentTrayProps {
  conversationId: string
  attachments: readonly PendingAttachment[]
}

/** The files that go with the next message: squares on a phone, rows with names elsewhere. */
export const AttachmentTray = memo(function AttachmentTray({
  conversationId,
  attachments,
}: AttachmentTrayProps) {
  const { t, i18n } = useTranslation('chat')
  const summary = t('composer.attachmentsReady', {
    count: attachments.length,
    num: localizeDigits(attachments.length, i18n.language),
  })
  return (
    <div className="mb-2 flex min-h-0 flex-col small:rounded-card small:border small:border-hairline small:bg-card small:p-2">
      <p className="hidden px-1 pb-1 text-small font-semibold text-text-secondary small:block">
        {summary}
      </p>
      <ul
        aria-label={summary}
        className="flex gap-2 overflow-x-auto overscroll-contain p-1 small:max-h-44 small:flex-col small:gap-1 small:overflow-y-auto small:p-0"
      >
        {attachments.map((attachment) => (
          <li
            key={attachment.id}
            className="relative flex-none small:flex small:items-center small:gap-3"
          >
            <Thumbnail attachment={attachment} />
            <span className="hidden min-w-0 flex-1 small:block">
              <bdi className="block w-fit max-w-full truncate text-small font-medium">
                {attachment.file.name}
              </bdi>
              <bdi dir="ltr" className="text-micro text-text-muted">
                {formatFileSize(attachment.file.size)}
              </bdi>
            </span>
            <button
              type="button"
              aria-label={t('composer.removeAttachment')}
              onClick={() => removeAttachment(conversationId, attachment.id)}
              className="absolute -end-2 -top-2 grid size-9 place-items-center small:static small:size-tap"
            >
              <span className="grid size-6 place-items-center rounded-pill bg-brand text-on-dark small:bg-transparent small:text-text-muted">
                <X aria-hidden="true" size={16} />
              </span>
            </button>
          </li>
        ))}
      </ul>
    </div>
  )
})

const square = 'size-[4.5rem] rounded-sm small:size-11'

function Thumbnail({ attachment: { file, kind, previewUrl } }: { attachment: PendingAttachment }) {
  const picture = `${square} border border-hairline bg-cream-warm object-cover`
  if (kind === 'image') {
    return <img src={previewUrl} alt={file.name} decoding="async" className={picture} />
  }
  if (kind === 'video') {
    return (
      <video
        src={previewUrl}
        aria-label={file.name}
        muted
        playsInline
        preload="metadata"
        className={picture}
      />
    )
  }
  return (
    <span
      role="img"
      aria-label={file.name}
      className={`grid place-items-center ${square} ${fileKindColours[attachmentFileKind(file.name, file.type)]}`}
    >
      <FileText aria-hidden="true" size={22} />
    </span>
  )
}
