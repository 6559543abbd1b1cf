import { Hand, MicOff, X } from 'lucide-react'
import type { ReactNode } from 'react'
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

interface OwnStripProps {
  role?: 'status' | 'alert'
  icon: ReactNode
  text: string
  /** The button that ends what the line tells of. With large letters it goes below. */
  children: ReactNode
}

export function OwnStrip({ role = 'status', icon, text, children }: OwnStripProps) {
  return (
    <div role={role} className={`${stripClass} flex-wrap`}>
      {icon}
      <p className="min-w-[6rem] flex-1 py-1">{text}</p>
      <span className="-me-1.5 ms-auto flex">{children}</span>
    </div>
  )
}

/** A line about this person. A room's stage and a hosted session say the same, each in its own words. */
interface OwnNewsProps {
  stage: Stage
  text: string
  /** The name of the button that ends what the line tells of. */
  wayOut: string
}

export function MutedStrip({ stage, text, wayOut }: OwnNewsProps) {
  if (!stage.mutedByStaff) return null
  return (
    <OwnStrip role="alert" icon={<MicOff aria-hidden="true" />} text={text}>
      <IconButton aria-label={wayOut} onClick={stage.dismissMutedByStaff}>
        <X aria-hidden="true" size={18} />
      </IconButton>
    </OwnStrip>
  )
}

export function HandStrip({ stage, text, wayOut }: OwnNewsProps) {
  if (stage.onStage || !stage.handRaised) return null
  return (
    <OwnStrip icon={<Hand aria-hidden="true" className="text-honey" />} text={text}>
      <AppButton
        variant="text"
        size="sm"
        className="text-live-action"
        disabled={stage.busy}
        onClick={stage.lowerHand}
      >
        {wayOut}
      </AppButton>
    </OwnStrip>
  )
}
