import { overlayAround } from './focus-return.ts'

/** Longer than a hasty finger takes between two presses, shorter than anybody needs to mean the next. */
const DOUBLE_PRESS_MS = 300
const SAME_PLACE_PX = 24

/** Whether a press is only the second half of a double press. */
export function isDoublePress(first: MouseEvent, second: MouseEvent): boolean {
  return (
    second.timeStamp - first.timeStamp < DOUBLE_PRESS_MS &&
    Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY) < SAME_PLACE_PX
  )
}

/** The overlay that a press falls on, or the dimming around one; null on the page itself. */
function layerOf({ target }: Event): Element | null {
  const pressed = target as Element
  return overlayAround(pressed) ?? pressed.closest('.qu-scrim')
}

/**
 * Many people press everything twice. The first press opens a question or closes it; the second
 * would answer the question unread, or hit whatever lay behind it. So the second half of a double
 * press counts for nothing when it falls on another layer than the first.
 */
export function ignoreStrayPresses(page: Document): void {
  let last: { event: MouseEvent; layer: Element | null } | null = null
  let isStray = false

  function onPointerDown(event: PointerEvent): void {
    isStray = last !== null && isDoublePress(last.event, event) && layerOf(event) !== last.layer
    // Else it would close the overlay that it fell beside.
    if (isStray) event.stopPropagation()
  }

  function onClick(event: MouseEvent): void {
    // Keys and scripts click without a pointer.
    if (event.detail === 0) return
    if (isStray) {
      event.preventDefault()
      event.stopPropagation()
    } else {
      last = { event, layer: layerOf(event) }
    }
  }

  page.addEventListener('pointerdown', onPointerDown, true)
  page.addEventListener('click', onClick, true)
}
