/*
 * Draws a video as a button with its first moment behind a play sign; the video itself is played
 * elsewhere, by whoever handles the click. `useSteadyAddress` supplies the address that is drawn,
 * and a loading error goes first to its `renew` and only then to the parent.
 */
import { Play } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import type { MessageAttachment } from '#core/records/message.ts'
import { attachmentFileName } from './attachment-facts.ts'
import { mediaBoxClass } from './media-box.ts'
import { TilePreview } from './TilePreview.tsx'
import { useSteadyAddress } from './use-attachment-address.ts'

interface VideoPreviewProps {
  attachment: MessageAttachment
  address: string
  onPreviewClick?: (address: string, type: 'image' | 'video') => void
  onFailed: () => void
}

export function VideoPreview({ attachment, address, onPreviewClick, onFailed }: VideoPreviewProps) {
  const { t } = useTranslation('chat')
  const [shown, renew] = useSteadyAddress(address)
  // The general word keeps the button's label from lacking a name when the address ends in a
  // slash.
  const name = attachmentFileName(attachment) || t('media.attachment')
  return (
    <button
      type="button"
      aria-label={t('media.openNamed', { name })}
      onClick={() => onPreviewClick?.(address, 'video')}
      className={`${mediaBoxClass} aspect-video bg-brand`}
    >
      {shown && (
        <TilePreview
          kind="video"
          address={shown}
          onError={() => {
            // `renew` tells by its result whether there is still hope. `onFailed` makes
            // `AttachmentView` replace this preview for good, so it must not be called while a
            // renewal is under way.
            if (!renew()) onFailed()
          }}
        />
      )}
      <span className="absolute inset-0 m-auto grid size-12 place-items-center rounded-pill bg-on-dark text-own shadow-float">
        <Play aria-hidden="true" size={22} fill="currentColor" />
      </span>
    </button>
  )
}
