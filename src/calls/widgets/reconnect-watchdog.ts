import { useEffect, useState, useSyncExternalStore } from 'react'
import { useConferenceStore } from '#live/conference-store.ts'
import { isTransportDegraded, sfuTransportStates } from '#live/sfu/transport-health.ts'
import { useLatest } from '#ui/use-latest.ts'

const LOST_AFTER_MS = 30_000
const RESTORED_NOTE_MS = 2400

const isDegraded = () => isTransportDegraded(sfuTransportStates.getSnapshot())

/** Tells of a connection that is gone, of one that is back, and gives up on one that stays away. */
export function useReconnectWatchdog({ active, onLost }: { active: boolean; onLost(): void }) {
  const hasBadTransport = useSyncExternalStore(sfuTransportStates.subscribe, isDegraded)
  const isRejoining = useConferenceStore((store) => store.connectionState === 'reconnecting')
  const hasFailed = useConferenceStore((store) => store.connectionState === 'error')
  const reconnecting = active && (hasBadTransport || isRejoining)
  const [wasReconnecting, setWasReconnecting] = useState(false)
  const latestOnLost = useLatest(onLost)

  useEffect(() => {
    if (reconnecting) setWasReconnecting(true)
    const timer = reconnecting
      ? setTimeout(() => latestOnLost.current(), LOST_AFTER_MS)
      : setTimeout(() => setWasReconnecting(false), RESTORED_NOTE_MS)
    return () => clearTimeout(timer)
  }, [reconnecting, latestOnLost])

  return { reconnecting, restored: active && wasReconnecting && !reconnecting && !hasFailed }
}
