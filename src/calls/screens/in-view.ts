import { useSyncExternalStore } from 'react'
import { useCallStore } from '#core/live/call-store.ts'
import { isInSight, onSightChange } from '#core/lock/in-sight.ts'

/** Whether the person can see their call: no lock, no other app, page or ring covers it. */
export function isCallInView(): boolean {
  const { sessionView, incoming } = useCallStore.getState()
  return isInSight() && sessionView === 'full' && !incoming
}

function onViewChange(listener: () => void): () => void {
  const stops = [onSightChange(listener), useCallStore.subscribe(listener)]
  return () => {
    for (const stop of stops) stop()
  }
}

export const useIsCallInView = () => useSyncExternalStore(onViewChange, isCallInView)
