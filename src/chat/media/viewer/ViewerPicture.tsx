/*
 * Draws the viewer's picture at the address that useRecovery currently gives, with the offset,
 * zoom and turn of the view as one CSS transform. CachedImage loads it first and calls back with
 * the address to draw.
 */
import { useTranslation } from 'react-i18next'
import { Spinner } from '#ui/status/Spinner.tsx'
import { CachedImage } from './CachedImage.tsx'
import type { PictureView } from './picture-view.ts'
import { type RecoverUrl, useRecovery } from './use-recovery.ts'

interface ViewerPictureProps {
  src: string
  /** Of another kind of file nothing is drawn. */
  isImage: boolean
  view: PictureView
  onRecoverUrl?: RecoverUrl
}

export function ViewerPicture({ src, isImage, view, onRecoverUrl }: ViewerPictureProps) {
  const { t } = useTranslation()
  // A failed first load and a failure of the drawn img both end in this onError. The spinner
  // stands in only while a new address is being asked for; otherwise CachedImage shows its icon.
  const { url, isAsking, onError } = useRecovery(src, onRecoverUrl)
  return (
    <CachedImage
      src={url}
      onError={onError}
      fallback={isAsking ? <Spinner size={28} label={t('states.loading')} /> : undefined}
      className="grid size-full grid-cols-1 grid-rows-1 place-items-center"
    >
      {(address) =>
        isImage && (
          <img
            src={address}
            alt={t('media.preview')}
            draggable={false}
            onError={onError}
            style={{
              transform: `translate(${view.x}px, ${view.y}px) scale(${view.zoom}) rotate(${view.rotation}deg)`,
            }}
            className="max-h-full max-w-full select-none object-contain transition-transform duration-base group-data-[dragging=true]:transition-none"
          />
        )
      }
    </CachedImage>
  )
}
