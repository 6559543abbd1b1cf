import { type MouseEvent, useRef } from 'react'

/**
 * Keeps a double tap from doing its work twice. That the work runs often shows only a moment later, so
 * until the page has been painted twice, a second press does nothing.
 */
export function useSinglePress(isGuarded: boolean) {
  const isHeld = useRef(false)
  /** Whether this press counts. If not, it submits no form either, nor does Enter in the form's fields. */
  return (event: MouseEvent): boolean => {
    if (!isGuarded) return true
    if (isHeld.current) {
      event.preventDefault()
      event.stopPropagation()
      return false
    }
    isHeld.current = true
    requestAnimationFrame(() =>
      requestAnimationFrame(() => {
        isHeld.current = false
      }),
    )
    return true
  }
}
