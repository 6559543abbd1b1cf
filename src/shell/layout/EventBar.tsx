import { featureFlags } from '#core/config/feature-flags.ts'
import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'
import { LiveEventBar } from '../prompts/LiveEventBar.tsx'
import { useShellSlots } from './shell-slots.ts'

/** Only where there are rooms. */
export function EventBar({ atTop = false }: { atTop?: boolean }) {
  const { readRoomEvents } = useShellSlots()
  if (!featureFlags.rooms() || !readRoomEvents) return null
  return (
    <SilentBoundary>
      <LiveEventBar readRoomEvents={readRoomEvents} atTop={atTop} />
    </SilentBoundary>
  )
}
