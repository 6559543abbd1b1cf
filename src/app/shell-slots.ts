import { lazy } from 'react'
import type { ShellSlots } from '#shell/layout/shell-slots.ts'

/** What the features put into the layouts. */
export const shellSlots: ShellSlots = {
  MediaViewer: lazy(async () => ({
    default: (await import('#chat/media/MediaViewer.tsx')).MediaViewer,
  })),
}

/** For the chat area, which has it above both panes. */
export const EventBar = lazy(async () => ({
  default: (await import('#shell/layout/EventBar.tsx')).EventBar,
}))
