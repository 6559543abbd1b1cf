import { type FocusEvent, useLayoutEffect, useRef } from 'react'

/**
 * For an element that stays while a button in it goes by its own press: it takes the focus over, or a keyboard
 * would begin again at the top of the page.
 */
export function useFocusHeir() {
  const heir = useRef<HTMLDivElement>(null)
  const hadFocus = useRef(false)
  useLayoutEffect(() => {
    const isLost = hadFocus.current && document.activeElement === document.body
    if (isLost) heir.current?.focus({ preventScroll: true })
  })
  return {
    ref: heir,
    tabIndex: -1,
    onFocus() {
      hadFocus.current = true
    },
    // Nothing tells of this where the button has gone.
    onBlur({ target }: FocusEvent) {
      hadFocus.current = target === document.activeElement
    },
  }
}
