import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppLockStore } from '#core/lock/app-lock-store.ts'
import { PIN_CHECK_DELAY_MS, PIN_LENGTH } from '#core/lock/pin.ts'
import { toast } from '#ui/toast.ts'
import { useLatest } from '#ui/use-latest.ts'

export type PinStep =
  | { name: 'current'; followUp: 'off' | 'change' }
  | { name: 'pin1' }
  | { name: 'pin2'; first: string }

export interface PinEntry {
  step: PinStep
  digits: string
  /** The full PIN that is about to be judged; a delete no longer takes it back. */
  entered?: string
  problem?: 'p8b.lockWrong' | 'p8b.alMismatch'
}

const entryFor = (step: PinStep, problem?: PinEntry['problem']) => ({ step, digits: '', problem })

/** The questions that lead to a new PIN, or to none. */
export function usePinSteps(isOpen: boolean) {
  const { t } = useTranslation(['settings', 'common'])
  const [entry, setEntry] = useState<PinEntry | null>(null)
  if (!isOpen && entry) setEntry(null)

  /** What is asked next; null when the lock is as it was wanted. */
  const judge = useLatest(async (step: PinStep, pin: string): Promise<PinEntry | null> => {
    const lock = useAppLockStore.getState()
    if (step.name === 'pin1') return entryFor({ name: 'pin2', first: pin })
    if (step.name === 'pin2') {
      if (pin !== step.first) return entryFor({ name: 'pin1' }, 'p8b.alMismatch')
      await lock.setPin(pin)
      toast.success(t('p8b.alOnToast'))
      return null
    }
    if (!(await lock.verifyPin(pin))) return entryFor(step, 'p8b.lockWrong')
    if (step.followUp === 'change') return entryFor({ name: 'pin1' })
    lock.disable()
    toast.success(t('p8b.alOffToast'))
    return null
  })

  const step = entry?.step
  const entered = entry?.entered
  useEffect(() => {
    if (!step || !entered) return
    let isWanted = true
    const goOn = async () => {
      const next = await judge.current(step, entered).catch(() => {
        toast.error(t('common:errorPage.title'))
        return null
      })
      if (isWanted) setEntry(next)
    }
    const timer = setTimeout(() => void goOn(), PIN_CHECK_DELAY_MS)
    return () => {
      isWanted = false
      clearTimeout(timer)
    }
  }, [step, entered, judge, t])

  return {
    entry,
    start: (first: PinStep) => setEntry(entryFor(first)),
    cancel: () => setEntry(null),
    addDigit: (digit: string) =>
      setEntry((before) => {
        if (!before || before.entered) return before
        const digits = before.digits + digit
        const isFull = digits.length === PIN_LENGTH
        return { step: before.step, digits, entered: isFull ? digits : undefined }
      }),
    deleteDigit: () =>
      setEntry((before) => before && { ...before, digits: before.digits.slice(0, -1) }),
  }
}

export type PinSteps = ReturnType<typeof usePinSteps>
