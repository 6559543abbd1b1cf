import { useTranslation } from 'react-i18next'
import type { MessageAttachment } from '#core/records/message.ts'
import { attachmentFileName, pictureRatio } from './attachment-facts.ts'
import { mediaBoxClass } from './media-box.ts'
import { usePreviewAddress } from './use-preview-address.ts'

interface PicturePreviewProps {
  attachment: MessageAttachment
  address: string
  onPreviewClick?: (address: string, type: 'image' | 'video') => void
}

export function PicturePreview({ attachment, address, onPreviewClick }: PicturePreviewProps) {
  const { t } = useTranslation('chat')
  const [shown, onError] = usePreviewAddress(attachment.meta.thumbnail, address)
  const name = attachmentFileName(attachment)
  const open = () => {
    if (onPreviewClick) onPreviewClick(address, 'image')
    else window.open(address, '_blank', 'noopener,noreferrer')
  }
  return (
    <button
      type="button"
      aria-label={name ? t('media.openNamed', { name }) : t('media.openImage')}
      onClick={open}
      style={{ aspectRatio: pictureRatio(attachment) }}
      className={`${mediaBoxClass} bg-cream-warm`}
    >
      {shown && (
        <img
          src={shown}
          alt={name || 'image'}
          loading="lazy"
          decoding="async"
          draggable={false}
          onError={onError}
          className="size-full object-cover"
        />
      )}
    </button>
  )
}
