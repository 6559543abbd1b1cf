import { useTranslation } from 'react-i18next'
import type { MessageAttachment } from '#core/records/message.ts'
import { DownloadLink } from './DownloadLink.tsx'
import { useAttachmentAddress } from './use-attachment-address.ts'

interface AttachmentDownloadLinkProps {
  attachment: MessageAttachment
  fileName: string
  /** For its colour on an own bubble. */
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
  return (
    <DownloadLink
      address={address}
      name={fileName}
      label={t('media.download')}
      title={t('media.downloadNamed', { name: fileName })}
      className={className}
    />
  )
}
