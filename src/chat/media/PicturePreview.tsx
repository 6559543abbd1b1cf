/*
 * Draws a picture as a button in a box of fixed ratio, which opens the full picture. What is drawn
 * and what is opened differ: the image comes from the thumbnail where one works, while a click
 * uses the original's address. Until it is known which of the two to draw, the box stays empty but
 * keeps its size.
 */
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { openExternal } from '#core/navigation/external-links.ts'
import type { MessageAttachment } from '#core/records/message.ts'
import { downloadUrls } from '#uploads/page-uploads.ts'
import { attachmentFileName, pictureRatio } from './attachment-facts.ts'
import { mediaBoxClass } from './media-box.ts'
import { useSteadyAddress } from './use-attachment-address.ts'

interface PicturePreviewProps {
  attachment: MessageAttachment
  address: string
  onPreviewClick?: (address: string, type: 'image' | 'video') => void
}

export function PicturePreview({ attachment, address, onPreviewClick }: PicturePreviewProps) {
  const { t } = useTranslation('chat')
  const [shown, onError] = usePreviewAddress(attachment.meta.thumbnail, address)
  const name = attachmentFileName(attachment)
  // Passes on `address` rather than `shown`, which may be only the thumbnail.
  const open = () => {
    if (onPreviewClick) onPreviewClick(address, 'image')
    else openExternal(address)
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

/**
 * What a picture is drawn from: its thumbnail, or the original where there is none. The original may
 * be many times as large, so it waits until that is certain.
 */
function usePreviewAddress(thumbnailId: string | null | undefined, newest: string) {
  // Null when there is none that works; undefined until that is known.
  const [thumbnail, setThumbnail] = useState<string | null | undefined>(() =>
    thumbnailId ? (downloadUrls.knownUrl(thumbnailId) ?? undefined) : null,
  )
  // Hooks must run in the same order each time, so this is called even while the thumbnail is the
  // one drawn.
  const [original, renewOriginal] = useSteadyAddress(newest)

  useEffect(() => {
    // Only the undecided state asks for an address. Once an answer is stored the effect runs again
    // and ends here.
    if (!thumbnailId || thumbnail !== undefined) return undefined
    // Keeps an answer that arrives after unmounting, or after the id changed, from being stored.
    let isShown = true
    const answer = (url: string | null) => {
      if (isShown) setThumbnail(url)
    }
    downloadUrls.getAttachmentDownloadUrl(thumbnailId).then(answer, () => answer(null))
    return () => {
      isShown = false
    }
  }, [thumbnailId, thumbnail])

  const onError = () => {
    // The first failure of a thumbnail switches to the original; a later one is the original's own
    // and asks for its renewal.
    if (thumbnail) setThumbnail(null)
    else renewOriginal()
  }
  return [thumbnail === null ? original : thumbnail, onError] as const
}
