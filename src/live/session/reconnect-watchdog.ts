import { useEffect, useState, useSyncExternalStore } from 'react'
import { useLatest } from '#ui/use-latest.ts'
import { useConferenceStore } from '../conference-store.ts'
import { isTransportDegraded, sfuTransportStates } from '../sfu/transport-health.ts'

const LOST_AFTER_MS = 30_000
const RESTORED_NOTE_MS = 2400

const isDegraded = () => isTransportDegraded(sfuTransportStates.getSnapshot())

interface WatchdogOptions {
  active: boolean
  /** Gives up on a connection that stays away. Without it, the session goes on trying. */
  onLost?(): void
}

/** Tells of a connection on which nobody hears anybody, though the room may be reached, and of one that is back. */
export function useReconnectWatchdog({ active, onLost }: WatchdogOptions) {
  const hasBadTransport = useSyncExternalStore(sfuTransportStates.subscribe, isDegraded)
  const isRejoining = useConferenceStore((store) => store.connectionState === 'reconnecting')
  const hasFailed = useConferenceStore((store) => store.connectionState === 'error')
  const reconnecting = active && (hasBadTransport || isRejoining)
  const [wasReconnecting, setWasReconnecting] = useState(false)
  const latestOnLost = useLatest(onLost)

  useEffect(() => {
    if (reconnecting) setWasReconnecting(true)
    const timer = reconnecting
      ? setTimeout(() => latestOnLost.current?.(), LOST_AFTER_MS)
      : setTimeout(() => setWasReconnecting(false), RESTORED_NOTE_MS)
    return () => clearTimeout(timer)
  }, [reconnecting, latestOnLost])

  return { reconnecting, restored: active && wasReconnecting && !reconnecting && !hasFailed }
}
