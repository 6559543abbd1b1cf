/*
 * Keeps one PictureView, which the bar, the keys and the fingers on the stage change and the drawn
 * picture turns into a CSS transform. OpenViewer owns it and is keyed by the media address, so
 * another address starts fitted again. On the stage one pointer drags an enlarged picture, a touch
 * that cannot drag may swipe the viewer shut, and two fingers pinch. When a load fails,
 * useRecovery has a way to ask for a fresh address, provided the file has an id.
 */
import { type PointerEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { createPortal } from 'react-dom'
import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '#ui/class-names.ts'
import { useFocusTrap } from '#ui/overlays/focus-trap.ts'
import { Spinner } from '#ui/status/Spinner.tsx'
import { useMediaPreviewModal } from '#ui/url-modal.ts'
import { refreshAttachmentDownloadUrl } from '#uploads/page-uploads.ts'
import { type RecoverUrl, useRecovery } from '#uploads/playing/use-recovery.ts'
import { VideoPlayer } from '#uploads/playing/VideoPlayer.tsx'
import { CachedImage } from './CachedImage.tsx'
import { FITTED, type PictureView, pinched, viewAfterKey } from './picture-view.ts'
import { ViewerBar } from './ViewerBar.tsx'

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
  // Without an id there is nothing to ask a new address for, so the player and the picture get no
  // way to recover.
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
        // Clicks on the picture and the buttons bubble up to here too; only one on the bare dialog
        // itself closes it.
        if (event.target === event.currentTarget) close()
      }}
      className="qu-live fixed inset-x-0 top-0 z-overlay flex h-screen flex-col pb-safe-bottom pt-safe-top"
    >
      <ViewerBar {...{ url, id, isImage, view, setView, close }} />
      <ViewerStage {...{ isImage, view, setView, close }}>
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
    // The inline value from before is put back on closing, rather than an empty one, so that a
    // lock somebody else had set survives.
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
      // The change is given as a function, so the listener sees the newest view without being
      // registered again. An unknown key returns the same object, which changes nothing.
      setView((view) => viewAfterKey(view, event.key))
    }
    window.addEventListener('keydown', onKeyDown)
    return () => window.removeEventListener('keydown', onKeyDown)
  }, [setView])
}

/** A finger that went this far down, and hardly sideways, wants the viewer gone. */
const SWIPE_PX = 90

/**
 * With 100 px down, 40 px sideways still counts, as 100 is more than 80; 60 px sideways does not,
 * as 100 is less than 120.
 */
const isSwipeDown = (x: number, y: number) => y > SWIPE_PX && y > 2 * Math.abs(x)

interface ViewerStageProps {
  isImage: boolean
  view: PictureView
  setView: (view: PictureView) => void
  close: () => void
  children: ReactNode
}

function ViewerStage({ isImage, view, setView, close, children }: ViewerStageProps) {
  // Only an enlarged picture can be dragged; at zoom 1 or below a touch is read as a possible
  // swipe instead.
  const canPan = isImage && view.zoom > 1
  const [isDragging, setDragging] = useState(false)
  const start = useRef<{ x: number; y: number } | null>(null)
  const pinch = usePinch(view)

  const stop = () => {
    start.current = null
    setDragging(false)
  }
  const onPointerDown = (event: PointerEvent) => {
    // The pinch hears of every finger before the checks below, since a second finger is not
    // primary and would be turned away by them.
    pinch.press(event)
    // With a second finger it is neither a swipe nor a drag any more.
    if (!event.isPrimary) stop()
    if (!event.isPrimary || event.button !== 0) return
    if (!canPan && event.pointerType !== 'touch') return
    // The offset of the view is taken off here, so a move only has to subtract this point. A press
    // at 300 with x at 40 keeps 260, and a move to 310 gives 50.
    start.current = { x: event.clientX - view.x, y: event.clientY - view.y }
    // If it cannot pan, start is set while isDragging stays false; onPointerUp knows a possible
    // swipe by that pair.
    setDragging(canPan)
  }
  const onPointerMove = (event: PointerEvent) => {
    const pinchedView = pinch.move(event)
    // This comes before the drag check, because a second finger has ended the drag by then.
    if (pinchedView && isImage) setView(pinchedView)
    if (!isDragging || !start.current) return
    setView({ ...view, x: event.clientX - start.current.x, y: event.clientY - start.current.y })
  }
  const onPointerGone = (event: PointerEvent) => {
    pinch.lift(event)
    stop()
  }
  const onPointerUp = (event: PointerEvent) => {
    // Read before onPointerGone, which clears it. isDragging below is still the value of this
    // render, so a drag that has just ended is not taken for a swipe.
    const from = start.current
    onPointerGone(event)
    if (!from || isDragging) return
    // Taking off both view and from leaves the plain way of the finger: pressed at 200 and lifted
    // at 320, it went 120 px.
    if (isSwipeDown(event.clientX - view.x - from.x, event.clientY - view.y - from.y)) close()
  }

  return (
    <div
      data-dragging={isDragging}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={onPointerUp}
      onPointerLeave={onPointerGone}
      onPointerCancel={onPointerGone}
      className={mergeClassNames(
        'group grid min-h-0 flex-1 touch-none grid-cols-1 grid-rows-1 place-items-center overflow-hidden',
        canPan && (isDragging ? 'cursor-grabbing' : 'cursor-grab'),
      )}
    >
      {children}
    </div>
  )
}

/** Follows the fingers on the stage; while they are two, a move gives the view that they ask for. */
function usePinch(view: PictureView) {
  // The map is changed in place and keeps its identity between renders; nothing is drawn from it,
  // so no render is needed when a finger moves.
  const [fingers] = useState(() => new Map<number, { x: number; y: number }>())
  const start = useRef({ view, distance: 0 })

  // Gives 0 unless exactly two fingers are down, and 0 stands for no pinch. A third finger
  // therefore pauses it.
  function distance(): number {
    const [one, other, third] = fingers.values()
    return one && other && !third ? Math.hypot(one.x - other.x, one.y - other.y) : 0
  }
  // Runs whenever a finger comes or goes, so each pinch is measured from the view and the distance
  // at that moment, and the picture does not jump.
  const beginAnew = () => {
    start.current = { view, distance: distance() }
  }
  return {
    press({ pointerId, clientX: x, clientY: y }: PointerEvent): void {
      fingers.set(pointerId, { x, y })
      beginAnew()
    },
    move({ pointerId, clientX: x, clientY: y }: PointerEvent): PictureView | null {
      // A mouse that hovers without a press was never added, and must not count as a finger.
      if (!fingers.has(pointerId)) return null
      fingers.set(pointerId, { x, y })
      const from = start.current
      // The factor is applied to the view at the start, not the current one, or the rounding to
      // steps would add up. From zoom 1, fingers that go from 100 to 150 px apart give 1.5, which
      // is two steps of 0.25 and so zoom 1.5.
      return from.distance > 0 ? pinched(from.view, distance() / from.distance) : null
    },
    lift({ pointerId }: PointerEvent): void {
      fingers.delete(pointerId)
      beginAnew()
    },
  }
}

interface ViewerPictureProps {
  src: string
  /** False for another kind of file, of which nothing is drawn. */
  isImage: boolean
  view: PictureView
  onRecoverUrl?: RecoverUrl
}

function ViewerPicture({ src, isImage, view, onRecoverUrl }: ViewerPictureProps) {
  const { t } = useTranslation()
  // The same onError serves the load off screen and the drawn img, so a failure in either asks
  // useRecovery. While it is asking, a spinner replaces the icon of CachedImage.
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
