import type { ReactNode } from 'react'
import { Badge } from '#ui/controls/Badge.tsx'

export function LiveBadge({ pulses = false, children }: { pulses?: boolean; children: ReactNode }) {
  return (
    <Badge tone="error" className="gap-1.5">
      <span
        aria-hidden="true"
        className={`size-1.5 rounded-pill bg-current ${pulses ? 'motion-safe:animate-pulse' : ''}`}
      />
      {children}
    </Badge>
  )
}
