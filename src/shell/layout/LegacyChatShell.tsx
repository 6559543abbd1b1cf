import type { ReactNode } from 'react'
import { useCallPlace } from '#core/live/call-slot.ts'
import { Announcer } from '#ui/announcer/Announcer.tsx'
import { AfterPaint } from '#ui/screen/AfterPaint.tsx'
import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'
import { LegacyBottomNav } from '../nav/LegacyBottomNav.tsx'
import { SideRail } from '../nav/SideRail.tsx'
import { CallBar } from '../prompts/CallBar.tsx'
import { Banners } from './Banners.tsx'
import { EventBar } from './EventBar.tsx'
import { ShellOutlet } from './ShellOutlet.tsx'
import type { ShellSlots } from './shell-slots.ts'

export interface ShellProps {
  /** Somebody is in a call, or at a stage, that has the whole screen. */
  inCall: boolean
  slots: ShellSlots
  children: ReactNode
}

/** The family's layout around the list of chats. It alone can ring. */
export function LegacyChatShell({ inCall, slots, children }: ShellProps) {
  useCallPlace({ isHome: true })
  return (
    <div className="flex h-screen flex-col bg-page print:h-auto">
      <SilentBoundary>
        <CallBar />
      </SilentBoundary>
      <EventBar readRoomEvents={slots.readRoomEvents} atTop />
      {/* A bar above has kept clear of the phone's own status bar already. */}
      <div className="flex min-h-0 flex-1 peer-data-[bar]:[--qu-safe-top:0px]">
        <SilentBoundary>
          <SideRail />
        </SilentBoundary>
        <div className="flex min-w-0 flex-1 flex-col">
          <ShellOutlet>{children}</ShellOutlet>
          {!inCall && <Banners aboveNavigation />}
          <SilentBoundary>
            <LegacyBottomNav />
          </SilentBoundary>
        </div>
      </div>
      <Announcer />
      <AfterPaint>
        <slots.MediaViewer />
      </AfterPaint>
    </div>
  )
}
