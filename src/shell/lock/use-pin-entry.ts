import { useEffect, useState } from 'react'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { PIN_CHECK_DELAY_MS, PIN_LENGTH } from '#core/lock/pin.ts'

/** About as long as it takes to notice that the lock has gone. */
const HABIT_MS = 1500

/**
 * Many end a PIN with Enter. By then the focus is back where it was, and that key would send a
 * half-written message.
 */
function ignoreClosingEnter(): void {
  const ignore = (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  addEventListener('keydown', ignore, { capture: true, once: true })
  setTimeout(() => removeEventListener('keydown', ignore, true), HABIT_MS)
}

/** The digits on their way to the lock; until it has answered, a slip can be taken back. */
export function usePinEntry() {
  const [pin, setPin] = useState('')
  const [isWrong, setWrong] = useState(false)
  const [isChecking, setChecking] = useState(false)

  useEffect(() => {
    if (pin.length < PIN_LENGTH) return
    const check = async () => {
      setChecking(true)
      const isRight = await useAppLockStore
        .getState()
        .unlockWithPin(pin)
        .catch(() => false)
      if (isRight) ignoreClosingEnter()
      setChecking(false)
      setWrong(!isRight)
      setPin('')
    }
    const timer = setTimeout(() => void check(), PIN_CHECK_DELAY_MS)
    return () => clearTimeout(timer)
  }, [pin])

  return {
    filled: pin.length,
    isWrong,
    isChecking,
    addDigit: (digit: string) => {
      setWrong(false)
      setPin((before) => (before.length < PIN_LENGTH ? before + digit : before))
    },
    deleteDigit: () => setPin((before) => before.slice(0, -1)),
  }
}
