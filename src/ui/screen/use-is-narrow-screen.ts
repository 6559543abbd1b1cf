import { useSyncExternalStore } from 'react'

function watch(condition: string) {
  const query = matchMedia(condition)
  return {
    matches: () => query.matches,
    subscribe(listener: () => void): () => void {
      query.addEventListener('change', listener)
      return () => query.removeEventListener('change', listener)
    },
  }
}

/** Below the breakpoint "medium". */
const narrow = watch('(max-width: 767.98px)')
/** As the variant "low" of the styles. */
const low = watch('(max-height: 32rem)')

/** Whether the screen is a phone's, where a tap shows what a pointer shows elsewhere. */
export function useIsNarrowScreen(): boolean {
  return useSyncExternalStore(narrow.subscribe, narrow.matches)
}

/** Whether the screen has little height for the size of its text. */
export function useIsLowScreen(): boolean {
  return useSyncExternalStore(low.subscribe, low.matches)
}
