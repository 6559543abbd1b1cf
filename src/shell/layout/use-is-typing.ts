import { useEffect, useState } from 'react'
import { focusedTextField } from '#core/navigation/back-stack.ts'
import { useKeyboard } from '#ui/overlays/keyboard.ts'

/** Whether somebody writes, and needs the room. */
export function useIsTyping(): boolean {
  const { open } = useKeyboard()
  const [hasField, setHasField] = useState(false)
  useEffect(() => {
    let timer: ReturnType<typeof setTimeout> | undefined
    const look = () => setHasField(focusedTextField(document) !== null)
    // From one field to the next, the focus is nowhere for a moment.
    const lookLater = () => {
      clearTimeout(timer)
      timer = setTimeout(look, 0)
    }
    look()
    document.addEventListener('focusin', look, true)
    document.addEventListener('focusout', lookLater, true)
    return () => {
      clearTimeout(timer)
      document.removeEventListener('focusin', look, true)
      document.removeEventListener('focusout', lookLater, true)
    }
  }, [])
  return hasField || open
}
