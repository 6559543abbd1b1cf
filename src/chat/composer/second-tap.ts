import { type MouseEvent, useCallback, useLayoutEffect, useRef } from 'react'

/** Longer than a hasty finger takes between two taps, shorter than anybody needs to mean the next. */
const TAP_AGAIN_MS = 300
const SAME_PLACE_PX = 24

interface Tap {
  x: number
  y: number
  at: number
}

const NO_TAP: Tap = { x: 0, y: 0, at: Number.NEGATIVE_INFINITY }
let latest = NO_TAP

document.addEventListener(
  'click',
  ({ detail, clientX, clientY, timeStamp }) => {
    // A keyboard clicks without a place.
    if (detail > 0) latest = { x: clientX, y: clientY, at: timeStamp }
  },
  true,
)
// Who has written something since means the next tap.
document.addEventListener(
  'input',
  () => {
    latest = NO_TAP
  },
  true,
)

/**
 * For a button that lies where another was a moment ago. It tells whether a press is only the second
 * half of the tap that brought it there; `subject` changes with whatever lies there.
 */
export function useSecondTap(subject: unknown): (event: MouseEvent) => boolean {
  const first = useRef(latest)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the tap that changed the subject counts.
  useLayoutEffect(() => {
    first.current = latest
  }, [subject])
  return useCallback(({ detail, clientX, clientY, timeStamp }) => {
    const { x, y, at } = first.current
    const isNear = Math.hypot(clientX - x, clientY - y) < SAME_PLACE_PX
    return detail > 0 && isNear && timeStamp - at < TAP_AGAIN_MS
  }, [])
}
