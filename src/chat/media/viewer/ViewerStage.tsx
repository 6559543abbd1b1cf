/*
 * Turns the pointer on the stage into a drag of the picture or a swipe that closes the viewer. The
 * parent owns the view and decides canPan; here only the starting point and the dragging flag are
 * kept, from press to release.
 */
import { type PointerEvent, type ReactNode, useRef, useState } from 'react'
import { mergeClassNames } from '#ui/class-names.ts'
import type { PictureView } from './picture-view.ts'

/** A finger that went this far down, and hardly sideways, wants the viewer gone. */
const SWIPE_PX = 90

const isSwipeDown = (x: number, y: number) => y > SWIPE_PX && y > 2 * Math.abs(x)

interface ViewerStageProps {
  canPan: boolean
  view: PictureView
  setView: (view: PictureView) => void
  close: () => void
  children: ReactNode
}

export function ViewerStage({ canPan, view, setView, close, children }: ViewerStageProps) {
  const [isDragging, setDragging] = useState(false)
  const start = useRef<{ x: number; y: number } | null>(null)

  const onPointerDown = (event: PointerEvent) => {
    if (!event.isPrimary || event.button !== 0) return
    if (!canPan && event.pointerType !== 'touch') return
    // Kept without the view's offset, so that pressing at 300 with x at 40 stores 260 and moving
    // to 310 gives x 50.
    start.current = { x: event.clientX - view.x, y: event.clientY - view.y }
    setDragging(canPan)
  }
  const onPointerMove = (event: PointerEvent) => {
    if (!isDragging || !start.current) return
    setView({ ...view, x: event.clientX - start.current.x, y: event.clientY - start.current.y })
  }
  const stop = () => {
    start.current = null
    setDragging(false)
  }
  const onPointerUp = (event: PointerEvent) => {
    // Taken before stop clears it. A start without dragging means a touch that could not pan, the
    // one case that may be a swipe.
    const from = start.current
    stop()
    if (!from || isDragging) return
    if (isSwipeDown(event.clientX - view.x - from.x, event.clientY - view.y - from.y)) close()
  }

  return (
    <div
      data-dragging={isDragging}
      onPointerDown={onPointerDown}
      onPointerMove={onPointerMove}
      onPointerUp={onPointerUp}
      onPointerLeave={stop}
      onPointerCancel={stop}
      className={mergeClassNames(
        'group grid min-h-0 flex-1 touch-none grid-cols-1 grid-rows-1 place-items-center overflow-hidden',
        canPan && (isDragging ? 'cursor-grabbing' : 'cursor-grab'),
      )}
    >
      {children}
    </div>
  )
}
