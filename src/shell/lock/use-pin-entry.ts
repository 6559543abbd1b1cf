import { useEffect, useState } from 'react'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { PIN_CHECK_DELAY_MS, PIN_LENGTH } from '#core/lock/pin.ts'
import { ignoreLatePress } from '#ui/overlays/double-press.ts'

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
      // Many end a PIN with Enter.
      if (isRight) ignoreLatePress()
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
