import { create } from 'zustand'

export type CallKind = 'audio' | 'video'

export interface CallRequest {
  conversationId: string
  kind: CallKind
}

/** Places a call and shows it. Answers whether it started; says itself why it did not. */
export type StartCall = (request: CallRequest) => Promise<boolean>

/**
 * Who places calls. While nobody does, no screen offers one: what draws a call button, or "Join", asks
 * here first.
 */
const useCallSlot = create<{ startCall: StartCall | null }>()(() => ({ startCall: null }))

/** Until the result is called. */
export function provideCalls(startCall: StartCall): () => void {
  useCallSlot.setState({ startCall })
  return () => useCallSlot.setState({ startCall: null })
}

export const useStartCall = () => useCallSlot((slot) => slot.startCall)
