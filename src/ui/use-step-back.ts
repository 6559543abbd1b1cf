import { useEffect } from 'react'
import { historyIndex } from '#core/navigation/back-stack.ts'
import { useLatest } from './use-latest.ts'

/**
 * Calls `onBack` when the person goes back from the page that the caller is part of, and not when a call, a
 * tab of the app or a notice has led them away from it. A back button that opens the page above anew, as
 * another step forward, has to say so itself.
 */
export function useStepBack(onBack: () => void): void {
  const latest = useLatest(onBack)
  useEffect(() => {
    const opened = { index: historyIndex(), address: location.href }
    return () => {
      const steps = historyIndex() - opened.index
      // Without a page behind it, a back button puts the page above in the place of this one.
      if (steps < 0 || (steps === 0 && location.href !== opened.address)) latest.current()
    }
  }, [latest])
}
