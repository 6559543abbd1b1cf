import { Hand, MicOff, X } from 'lucide-react'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { liveTheme } from '../../rules/live-theme.ts'
import type { Stage } from '../stage/use-stage.ts'
import { stripClass } from './strip.ts'

export function LiveChip({ children }: { children: string }) {
  return (
    <Badge tone="error" className="min-h-5 px-2">
      <span className="size-1.5 rounded-pill bg-current motion-safe:animate-pulse" />
      {children}
    </Badge>
  )
}

export function ReconnectingStrip({ children }: { children: string }) {
  return (
    <p
      role="status"
      className={`mx-gutter mb-3 flex-none rounded-field px-3 py-2 text-center text-small ${liveTheme.pill}`}
    >
      {children}
    </p>
  )
}

/** A line about this person. A room's stage and a hosted session say the same, each in its own words. */
interface OwnStripProps {
  stage: Stage
  text: string
  /** The name of the button that ends what the line tells of. */
  wayOut: string
}

export function MutedStrip({ stage, text, wayOut }: OwnStripProps) {
  if (!stage.mutedByStaff) return null
  return (
    <div role="alert" className={stripClass}>
      <MicOff aria-hidden="true" />
      <p className="flex-1 py-1">{text}</p>
      <IconButton aria-label={wayOut} className="-me-2" onClick={stage.dismissMutedByStaff}>
        <X aria-hidden="true" size={18} />
      </IconButton>
    </div>
  )
}

export function HandStrip({ stage, text, wayOut }: OwnStripProps) {
  if (stage.onStage || !stage.handRaised) return null
  return (
    <div role="status" className={stripClass}>
      <Hand aria-hidden="true" className="text-honey" />
      <p className="flex-1 py-1">{text}</p>
      <AppButton
        variant="text"
        size="sm"
        className="-me-1.5 text-live-action"
        disabled={stage.busy}
        onClick={stage.lowerHand}
      >
        {wayOut}
      </AppButton>
    </div>
  )
}
