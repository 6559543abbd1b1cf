import { type MouseEvent, useRef } from 'react'

/**
 * What a press starts often shows only a moment later, when a request reports that it runs. Until
 * the page has been painted twice, a second press is the same tap again and must do nothing.
 */
export function useSinglePress(isGuarded: boolean, isBusy = false) {
  const isHeld = useRef(false)
  /** Whether this press counts. One that does not submits no form, nor does Enter in its fields. */
  return (event: MouseEvent): boolean => {
    if (!isGuarded) return true
    if (isBusy || isHeld.current) {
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
