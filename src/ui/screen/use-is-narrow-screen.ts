import { useSyncExternalStore } from 'react'

/** Below the breakpoint "medium". */
const narrow = matchMedia('(max-width: 767.98px)')

function subscribe(listener: () => void): () => void {
  narrow.addEventListener('change', listener)
  return () => narrow.removeEventListener('change', listener)
}

/** Whether the screen is a phone's, where a tap shows what a pointer shows elsewhere. */
export function useIsNarrowScreen(): boolean {
  return useSyncExternalStore(subscribe, () => narrow.matches)
}
