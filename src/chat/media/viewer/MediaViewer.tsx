import { useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { useFocusTrap } from '#ui/overlays/focus-trap.ts'
import { useMediaPreviewModal } from '#ui/url-modal.ts'
import { refreshAttachmentDownloadUrl } from '#uploads/page-uploads.ts'
import { FITTED, type PictureView, viewAfterKey } from './picture-view.ts'
import { VideoPlayer } from './VideoPlayer.tsx'
import { ViewerBar } from './ViewerBar.tsx'
import { ViewerPicture } from './ViewerPicture.tsx'
import { ViewerStage } from './ViewerStage.tsx'

/** Shows the picture or the video that the page's address names, over everything else. */
export function MediaViewer() {
  const { isOpen, mediaUrl, mediaType, mediaId, close } = useMediaPreviewModal()
  if (!isOpen || !mediaUrl) return null
  return createPortal(
    <OpenViewer key={mediaUrl} url={mediaUrl} type={mediaType} id={mediaId} close={close} />,
    document.body,
  )
}

interface OpenViewerProps {
  url: string
  type: string | null
  id: string | null
  close: () => void
}

function OpenViewer({ url, type, id, close }: OpenViewerProps) {
  const { t } = useTranslation()
  const [view, setView] = useState(FITTED)
  const viewer = useFocusTrap({ onEscape: close })
  const isImage = type === 'image'
  const recover = id ? () => refreshAttachmentDownloadUrl(id) : undefined
  usePageHeldStill()
  useViewerKeys(setView)

  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape closes it too.
    <div
      ref={viewer}
      role="dialog"
      aria-modal="true"
      aria-label={t('media.preview')}
      data-state="open"
      onClick={(event) => {
        if (event.target === event.currentTarget) close()
      }}
      className="qu-live fixed inset-x-0 top-0 z-overlay flex h-screen flex-col pb-safe-bottom pt-safe-top"
    >
      <ViewerBar {...{ url, id, isImage, view, setView, close }} />
      <ViewerStage canPan={isImage && view.zoom > 1} {...{ view, setView, close }}>
        {type === 'video' ? (
          <VideoPlayer src={url} autoPlay onRecoverUrl={recover} />
        ) : (
          <ViewerPicture src={url} isImage={isImage} view={view} onRecoverUrl={recover} />
        )}
      </ViewerStage>
      <p className="pointer-events-none pb-3 text-center text-caption text-live-sub medium:hidden">
        {t('media.swipeToClose')}
      </p>
    </div>
  )
}

function usePageHeldStill(): void {
  useEffect(() => {
    const { style } = document.body
    const before = style.overflow
    style.overflow = 'hidden'
    return () => {
      style.overflow = before
    }
  }, [])
}

function useViewerKeys(setView: (change: (view: PictureView) => PictureView) => void): void {
  useEffect(() => {
    const onKeyDown = (event: KeyboardEvent) => {
      // With these the browser enlarges the page, or loads it again.
      if (event.ctrlKey || event.metaKey || event.altKey) return
      setView((view) => viewAfterKey(view, event.key))
    }
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [setView])
}
