import { create } from 'zustand'
import { onSignOut } from '../session/on-sign-out.ts'

/** A live session that a practitioner hosts, opened from the weekly plan. */
export interface HostedSession {
  stepId: string
  roomId: string
  eventId: string
}

interface HostedSessionStore {
  active: HostedSession | null
  enterSession(session: HostedSession): void
  /** Only the step that entered a session leaves it: its screen may close after the next one opens. */
  exitSession(stepId: string): void
}

export const useHostedSessionStore = create<HostedSessionStore>()((set) => ({
  active: null,
  enterSession: (active) => set({ active }),
  exitSession: (stepId) => set(({ active }) => (active?.stepId === stepId ? { active: null } : {})),
}))

onSignOut('stores', () => useHostedSessionStore.setState({ active: null }))
