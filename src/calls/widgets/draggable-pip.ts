import {
  type CSSProperties,
  type PointerEvent,
  type RefObject,
  useEffect,
  useRef,
  useState,
} from 'react'
import {
  clampPipPosition,
  PIP_SIZE,
  type PipCorner,
  type Position,
  pipCornerFor,
  pipCornerPosition,
  pipCornerStyle,
  type Size,
} from './pip.ts'

interface Grip {
  pointerId: number
  /** Where the pointer took hold of the view. */
  x: number
  y: number
  view: Size
}

/** Lets the person's own picture be dragged about; let go, it slides into the nearest corner. */
export function useDraggablePip(root: RefObject<HTMLElement | null>, isRtl: boolean) {
  const [corner, setCorner] = useState<PipCorner>('bottom-end')
  const [position, setPosition] = useState<Position | null>(null)
  const [dragging, setDragging] = useState(false)
  const grip = useRef<Grip | null>(null)

  useEffect(() => {
    const backToCorner = () => {
      grip.current = null
      setDragging(false)
      setPosition(null)
    }
    addEventListener('resize', backToCorner)
    return () => removeEventListener('resize', backToCorner)
  }, [])

  function onPointerDown(event: PointerEvent<HTMLElement>) {
    const { pointerId, clientX, clientY, currentTarget } = event
    const view = currentTarget.getBoundingClientRect()
    grip.current = { pointerId, x: clientX - view.left, y: clientY - view.top, view }
    currentTarget.setPointerCapture(pointerId)
    setDragging(true)
    event.preventDefault()
  }

  function onPointerMove({ pointerId, clientX, clientY }: PointerEvent<HTMLElement>) {
    const container = root.current?.getBoundingClientRect()
    if (!container || grip.current?.pointerId !== pointerId) return
    const { x, y, view } = grip.current
    const wanted = { left: clientX - container.left - x, top: clientY - container.top - y }
    setPosition(clampPipPosition(wanted, container, view))
  }

  function onPointerUp({ pointerId, currentTarget }: PointerEvent<HTMLElement>) {
    if (grip.current?.pointerId !== pointerId) return
    grip.current = null
    setDragging(false)
    const container = root.current?.getBoundingClientRect()
    if (!container?.width) return setPosition(null)
    const view = currentTarget.getBoundingClientRect()
    const x = view.left - container.left + view.width / 2
    const y = view.top - container.top + view.height / 2
    const nearest = pipCornerFor(x, y, container, isRtl)
    setCorner(nearest)
    setPosition(pipCornerPosition(nearest, container, view, isRtl))
  }

  const style: CSSProperties = {
    ...PIP_SIZE,
    ...(position ?? pipCornerStyle(corner)),
    transition: dragging ? 'none' : 'left var(--qu-base) ease-out, top var(--qu-base) ease-out',
    cursor: dragging ? 'grabbing' : 'grab',
    touchAction: 'none',
  }
  const handlers = { onPointerDown, onPointerMove, onPointerUp, onPointerCancel: onPointerUp }
  return { corner, dragging, style, handlers }
}
