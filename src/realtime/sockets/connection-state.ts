export interface StateDetail {
  /** Why the connection is gone. */
  reason?: string
  /** Which attempt to come back this is, or was. */
  attempt?: number
}

export type StateListener<State> = (state: State, detail?: StateDetail) => void

/** The state that a socket shows, and who wants to know. */
export function createConnectionState<State extends string>(
  initial: State,
  onSet: (before: State, state: State, detail?: StateDetail) => void = () => {},
) {
  let state = initial
  const listeners = new Set<StateListener<State>>()

  return {
    get: () => state,
    /** Setting the same state again tells nobody. */
    set(next: State, detail?: StateDetail): void {
      if (next === state) return
      const before = state
      state = next
      onSet(before, next, detail)
      for (const listener of [...listeners]) {
        try {
          listener(next, detail)
        } catch (error) {
          console.error('[SocketStateMachine] Listener error:', error)
        }
      }
    },
    onChange(listener: StateListener<State>): () => void {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    },
    forgetListeners: () => listeners.clear(),
  }
}
