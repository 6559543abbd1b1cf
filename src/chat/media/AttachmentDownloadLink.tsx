/*
 * Draws a small link that saves an attachment under the given name. It asks `useAttachmentAddress`
 * for the address itself, so a caller needs only the attachment, and nothing is drawn until there
 * is an address.
 */
import { Download } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import type { MessageAttachment } from '#core/records/message.ts'
import { mergeClassNames } from '#ui/class-names.ts'
import { useAttachmentAddress } from './use-attachment-address.ts'

interface AttachmentDownloadLinkProps {
  attachment: MessageAttachment
  fileName: string
  /** Gives the link its colour on an own bubble. */
  className?: string
}

export function AttachmentDownloadLink({
  attachment,
  fileName,
  className,
}: AttachmentDownloadLinkProps) {
  const { t } = useTranslation('chat')
  const { address } = useAttachmentAddress(attachment)
  if (!address) return null
  // Browsers heed `download` only for some addresses, such as those of the same origin; `target`
  // keeps the chat open when the file is shown instead.
  return (
    <a
      href={address}
      download={fileName}
      target="_blank"
      rel="noopener noreferrer"
      title={t('media.downloadNamed', { name: fileName })}
      className={mergeClassNames(
        'qu-hit inline-flex w-fit items-center gap-1 text-caption font-semibold leading-6 text-teal',
        className,
      )}
    >
      <Download aria-hidden="true" size={16} strokeWidth={2} />
      {t('media.download')}
    </a>
  )
}
