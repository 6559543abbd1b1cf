import { type MouseEvent as ReactMouseEvent, useCallback, useLayoutEffect, useRef } from 'react'
import { isDoublePress } from '../overlays/double-press.ts'

let latest: MouseEvent | null = null

document.addEventListener(
  'click',
  (event) => {
    // A keyboard clicks without a place.
    if (event.detail > 0) latest = event
  },
  true,
)
// Who has typed or pressed a key since means the next tap.
for (const type of ['input', 'keydown']) {
  document.addEventListener(
    type,
    () => {
      latest = null
    },
    true,
  )
}

/**
 * For a button that lies where another was a moment ago. It tells whether a press is only the second
 * half of the tap that brought it there; `subject` changes with whatever lies there.
 */
export function useSecondTap(subject: unknown): (event: ReactMouseEvent) => boolean {
  const first = useRef(latest)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the tap that changed the subject counts.
  useLayoutEffect(() => {
    first.current = latest
  }, [subject])
  return useCallback(
    (event) =>
      event.detail > 0 && first.current !== null && isDoublePress(first.current, event.nativeEvent),
    [],
  )
}

/** The same for all that lies on a page, as its `onClickCapture`. */
export function useIgnoredSecondTap(subject: unknown): (event: ReactMouseEvent) => void {
  const isSecondTap = useSecondTap(subject)
  return (event) => {
    if (!isSecondTap(event)) return
    event.preventDefault()
    event.stopPropagation()
  }
}
