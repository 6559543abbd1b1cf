import { useState } from 'react'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useOneAtATime } from '#ui/use-one-at-a-time.ts'
import { type CareErrorCode, toCareError } from '../api/errors.ts'

/** A screen's calls, one at a time: a second press would count against the limit of wrong codes. */
export function useCareCall() {
  const { busy: isBusy, alone } = useOneAtATime()
  const [error, setError] = useState<CareErrorCode | null>(null)
  const isShown = useIsShown()

  /** `onDone` is left out once the screen has gone: it must not lead away from the next one. */
  const run = <Result>(call: () => Promise<Result>, onDone: (result: Result) => void) =>
    alone(async () => {
      setError(null)
      try {
        const result = await call()
        if (isShown.current) onDone(result)
      } catch (failure) {
        setError(toCareError(failure).code)
      }
    })

  return { isBusy, error, clearError: () => setError(null), run }
}
