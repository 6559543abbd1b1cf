import type { ComponentProps } from 'react'
import { featureFlags } from '#core/config/feature-flags.ts'
import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'
import { LiveEventBar } from '../prompts/LiveEventBar.tsx'

/** The way back to a live event, where this deployment has rooms. */
export function EventBar(props: ComponentProps<typeof LiveEventBar>) {
  if (!featureFlags.rooms()) return null
  return (
    <SilentBoundary>
      <LiveEventBar {...props} />
    </SilentBoundary>
  )
}
