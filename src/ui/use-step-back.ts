import { useEffect } from 'react'
import { historyIndex } from '#core/navigation/back-stack.ts'
import { useLatest } from './use-latest.ts'

/**
 * Called when the person goes back from the page that the caller is part of, and not when a call, a tab
 * of the app or a notice has led them away from it.
 */
export function useStepBack(onBack: () => void): void {
  const latest = useLatest(onBack)
  useEffect(() => {
    const opened = { index: historyIndex(), path: location.pathname }
    return () => {
      // Without a page behind it, a back button puts the page above in the place of this one.
      const isBack = historyIndex() <= opened.index && location.pathname !== opened.path
      if (isBack) latest.current()
    }
  }, [latest])
}
