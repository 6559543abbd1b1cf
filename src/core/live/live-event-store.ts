import { create } from 'zustand'
import { onSignOut } from '../session/on-sign-out.ts'

export interface LiveEventRef {
  roomId: string
  eventId: string
  title: string
}

interface LiveEventStore {
  /** The event that this person still attends with its stage minimised. */
  live: LiveEventRef | null
  enterLiveEvent(live: LiveEventRef): void
  /** Leaves the event, or only the given one. */
  exitLiveEvent(eventId?: string): void
}

export const useLiveEventStore = create<LiveEventStore>()((set) => ({
  live: null,
  enterLiveEvent: (live) => set({ live }),
  exitLiveEvent: (eventId) =>
    set(({ live }) => (eventId === undefined || eventId === live?.eventId ? { live: null } : {})),
}))

onSignOut('stores', () => useLiveEventStore.setState({ live: null }))
