import { type RefObject, useEffect } from 'react'
import { useLatest } from '../use-latest.ts'
import type { Edge } from './overlay-context.ts'

const SLOP_PX = 8
const FAR_SHARE = 0.35
const FLICK_PX = 24
const FLICK_PX_PER_MS = 0.5
/** A finger that rests before it is lifted no longer flicks. */
const REST_MS = 100

const GRIP = '[data-slot="sheet-grab"]'
const FIELD = 'input, textarea, select, [contenteditable="true"], [role="slider"]'

const isVertical = (edge: Edge) => edge === 'top' || edge === 'bottom'
const sign = (edge: Edge) => (edge === 'top' || edge === 'left' ? -1 : 1)

/** A panel closes when it was dragged far, or let go with a flick. */
export function closesAfterDrag(drag: {
  offset: number
  size: number
  speed: number
  rested: number
}): boolean {
  const isFlick = drag.speed > FLICK_PX_PER_MS && drag.rested < REST_MS
  return drag.offset > drag.size * FAR_SHARE || (isFlick && drag.offset > FLICK_PX)
}

/** Whether the finger would scroll this part of the panel instead. */
function scrollsFirst(element: Element, edge: Edge): boolean {
  if (edge === 'bottom') return element.scrollTop > 0
  const { overflowX, overflowY } = getComputedStyle(element)
  const { scrollTop, scrollHeight, scrollWidth, clientHeight, clientWidth } = element
  return edge === 'top'
    ? /auto|scroll/.test(overflowY) && scrollTop + clientHeight < scrollHeight - 1
    : /auto|scroll/.test(overflowX) && scrollWidth > clientWidth
}

function mayDrag(panel: HTMLElement, event: PointerEvent, edge: Edge): boolean {
  const target = event.target as Element
  if (!event.isPrimary || event.button !== 0) return false
  if (target.closest(GRIP)) return true
  // What someone has typed must not go with a careless flick, and a mouse selects text.
  if (event.pointerType === 'mouse' || panel.querySelector(FIELD)) return false
  for (let it: Element | null = target; it && panel.contains(it); it = it.parentElement) {
    if (scrollsFirst(it, edge)) return false
  }
  return true
}

/** Lets a panel follow the finger towards its edge of the screen. */
function followDrags(panel: HTMLElement, edge: Edge, close: () => void): () => void {
  const along = isVertical(edge) ? 'clientY' : 'clientX'
  const across = isVertical(edge) ? 'clientX' : 'clientY'
  const translate = isVertical(edge) ? 'translateY' : 'translateX'
  let start: PointerEvent | null = null
  let last: { offset: number; time: number; speed: number } | null = null

  const onDown = (event: PointerEvent) => {
    last = null
    start = mayDrag(panel, event, edge) ? event : null
  }

  const onMove = (event: PointerEvent) => {
    if (!start || event.pointerId !== start.pointerId) return
    const travel = (event[along] - start[along]) * sign(edge)
    const strayed = Math.abs(event[across] - start[across])
    if (!last) {
      if (travel < -SLOP_PX || (strayed > SLOP_PX && strayed > travel)) start = null
      if (!start || travel <= SLOP_PX) return
      panel.setPointerCapture(event.pointerId)
      panel.dataset.dragged = ''
    }
    const offset = Math.max(0, travel - SLOP_PX)
    const passed = last ? event.timeStamp - last.time : 0
    const speed = last && passed > 0 ? (offset - last.offset) / passed : 0
    last = { offset, time: event.timeStamp, speed }
    panel.style.setProperty('--qu-drag', `${translate}(${offset * sign(edge)}px)`)
  }

  const onEnd = (event: PointerEvent) => {
    if (!last || event.pointerId !== start?.pointerId) return
    const size = isVertical(edge) ? panel.offsetHeight : panel.offsetWidth
    const rested = event.timeStamp - last.time
    const isClosing = event.type === 'pointerup' && closesAfterDrag({ ...last, size, rested })
    start = null
    last = null
    delete panel.dataset.dragged
    if (isClosing) close()
    // A panel that closes leaves from where it is; one that stays, because it is busy, springs back.
    requestAnimationFrame(() => {
      if (panel.dataset.state === 'open') panel.style.removeProperty('--qu-drag')
    })
  }

  // Otherwise the browser takes the touch over, to scroll.
  const onTouchMove = (event: TouchEvent) => {
    if (last && event.cancelable) event.preventDefault()
  }

  const listeners = {
    pointerdown: onDown,
    pointermove: onMove,
    pointerup: onEnd,
    pointercancel: onEnd,
  }
  const types = Object.keys(listeners) as (keyof typeof listeners)[]
  for (const type of types) panel.addEventListener(type, listeners[type])
  panel.addEventListener('touchmove', onTouchMove, { passive: false })
  return () => {
    for (const type of types) panel.removeEventListener(type, listeners[type])
    panel.removeEventListener('touchmove', onTouchMove)
  }
}

/** The one way in which sheets and drawers are dragged closed; without an edge they are not. */
export function useDragToClose(
  panel: RefObject<HTMLElement | null>,
  edge: Edge | undefined,
  close: () => void,
): void {
  const latestClose = useLatest(close)
  useEffect(() => {
    if (!edge || !panel.current) return
    return followDrags(panel.current, edge, () => latestClose.current())
  }, [panel, edge, latestClose])
}
