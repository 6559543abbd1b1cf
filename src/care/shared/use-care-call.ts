import { useEffect, useRef, useState } from 'react'
import { type CareErrorCode, toCareError } from '../api/errors.ts'

/** A screen's calls, one at a time: a second press would count against the limit of wrong codes. */
export function useCareCall() {
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState<CareErrorCode | null>(null)
  const isRunning = useRef(false)
  const isShown = useRef(true)
  useEffect(() => {
    isShown.current = true
    return () => {
      isShown.current = false
    }
  }, [])

  /** `onDone` is left out once the screen has gone: it must not lead away from the next one. */
  async function run<Result>(call: () => Promise<Result>, onDone: (result: Result) => void) {
    if (isRunning.current) return
    isRunning.current = true
    setBusy(true)
    setError(null)
    try {
      const result = await call()
      if (isShown.current) onDone(result)
    } catch (failure) {
      setError(toCareError(failure).code)
    } finally {
      isRunning.current = false
      setBusy(false)
    }
  }

  return { isBusy, error, clearError: () => setError(null), run }
}
