import { create } from 'zustand'
import type { ActiveCallSession, CallEnding, CallRecord, OutgoingCall } from '../records/call.ts'
import { onSignOut } from '../session/on-sign-out.ts'

interface CallState {
  incoming: CallRecord | null
  outgoing: OutgoingCall | null
  activeSession: ActiveCallSession | null
  /** The whole screen, or the bar that leads back to it. */
  sessionView: 'full' | 'minimized'
  ending: CallEnding | null
}

interface CallActions {
  setIncoming(call: CallRecord | null): void
  setOutgoing(outgoing: OutgoingCall | null): void
  updateOutgoingState(state: OutgoingCall['state']): void
  startSession(call: CallRecord, role: ActiveCallSession['role']): void
  setSessionView(view: CallState['sessionView']): void
  /** Ignores news of any other call. */
  updateActiveCall(call: CallRecord): void
  markSessionConnected(): void
  setSessionDisplaced(isDisplaced: boolean): void
  /** What the bar says while the call's own screen is out of sight. */
  noteOnSession(notes: Pick<ActiveCallSession, 'isAlone' | 'isMuted'>): void
  endSession(ending: CallEnding | null): void
  setEnding(ending: CallEnding | null): void
}

export const useCallStore = create<CallState & CallActions>()((set) => ({
  incoming: null,
  outgoing: null,
  activeSession: null,
  sessionView: 'full',
  ending: null,

  setIncoming: (incoming) => set({ incoming }),
  setOutgoing: (outgoing) => set({ outgoing }),
  updateOutgoingState: (state) =>
    set(({ outgoing }) => (outgoing ? { outgoing: { ...outgoing, state } } : {})),
  startSession: (call, role) =>
    set({
      activeSession: { call, role, startedAt: Date.now(), connectedAt: null },
      sessionView: 'full',
      ending: null,
    }),
  setSessionView: (sessionView) => set({ sessionView }),
  updateActiveCall: (call) =>
    set(({ activeSession }) =>
      activeSession?.call.callId === call.callId
        ? { activeSession: { ...activeSession, call } }
        : {},
    ),
  markSessionConnected: () =>
    set(({ activeSession }) =>
      activeSession?.connectedAt === null
        ? { activeSession: { ...activeSession, connectedAt: Date.now() } }
        : {},
    ),
  setSessionDisplaced: (isDisplaced) =>
    set(({ activeSession }) =>
      activeSession && !!activeSession.isDisplaced !== isDisplaced
        ? { activeSession: { ...activeSession, isDisplaced } }
        : {},
    ),
  noteOnSession: (notes) =>
    set(({ activeSession }) =>
      activeSession ? { activeSession: { ...activeSession, ...notes } } : {},
    ),
  endSession: (ending) => set({ activeSession: null, sessionView: 'full', ending }),
  setEnding: (ending) => set({ ending }),
}))

onSignOut('stores', () => useCallStore.setState(useCallStore.getInitialState()))
