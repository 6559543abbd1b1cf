import { useShellStore } from '#core/shell-state/shell-store.ts'
import { Announcer } from '#ui/announcer/Announcer.tsx'
import { AfterPaint } from '#ui/screen/AfterPaint.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { SilentBoundary } from '#ui/screen/SilentBoundary.tsx'
import { MobileHeader } from '../bars/MobileHeader.tsx'
import { NavSidebar } from '../nav/NavSidebar.tsx'
import { Banners } from './Banners.tsx'
import { EventBar } from './EventBar.tsx'
import type { ShellProps } from './LegacyChatShell.tsx'
import { ShellOutlet } from './ShellOutlet.tsx'

const NavDrawer = lazyPart(() => import('../nav/NavDrawer.tsx').then((m) => m.NavDrawer), useDrawer)

function useDrawer() {
  const isOpen = useShellStore((store) => store.drawerOpen)
  return { isOpen, close: () => useShellStore.getState().setDrawerOpen(false) }
}

/** The family's layout around the talk with the assistant, where there are no personas. */
export function AssistantShell({ inCall, slots, children }: ShellProps) {
  return (
    <div className="flex h-screen bg-page print:h-auto">
      <SilentBoundary>
        <NavSidebar />
      </SilentBoundary>
      <div className="flex min-w-0 flex-1 flex-col">
        <SilentBoundary>
          <MobileHeader />
        </SilentBoundary>
        <EventBar readRoomEvents={slots.readRoomEvents} />
        <ShellOutlet>{children}</ShellOutlet>
        {!inCall && <Banners />}
      </div>
      <AfterPaint>
        <NavDrawer />
      </AfterPaint>
      <Announcer />
      <AfterPaint>
        <slots.MediaViewer />
      </AfterPaint>
    </div>
  )
}
