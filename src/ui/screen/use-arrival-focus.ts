import { type RefObject, useEffect, useRef } from 'react'

/**
 * Gives the focus to the heading of a step that took the place of another, and of the button that had the
 * focus: the new step is read, and tabbed, from its top. The heading needs a `tabIndex` of -1.
 */
export function useArrivalFocus(): RefObject<HTMLHeadingElement | null> {
  const heading = useRef<HTMLHeadingElement>(null)
  useEffect(() => {
    heading.current?.focus({ preventScroll: true })
  }, [])
  return heading
}
