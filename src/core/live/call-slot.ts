import { useEffect } from 'react'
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
export const useCallSlot = create(() => ({
  /** Places a call. Whoever provides this also rings when one comes. */
  startCall: null as StartCall | null,
  /** The layout on screen is the one around the list of chats, in which calls ring and are placed. */
  isAtHome: false,
  /** The layout on screen has a bar that leads back to a call. */
  hasBar: false,
  isCallOn: false,
}))

/** Has calls placed by `startCall`, until the returned function is called. */
export function provideCalls(startCall: StartCall): () => void {
  useCallSlot.setState({ startCall })
  return () => useCallSlot.setState({ startCall: null })
}

export const useStartCall = () => useCallSlot((slot) => slot.startCall)

/** Says that the layout on screen has a bar that leads back to a call. Where it `isHome`, calls also ring. */
export function useCallPlace({ isHome }: { isHome: boolean }): void {
  useEffect(() => {
    useCallSlot.setState({ hasBar: true, isAtHome: isHome })
    return () => useCallSlot.setState({ hasBar: false, isAtHome: false })
  }, [isHome])
}

/** Whether a call rings, runs or has just ended; it may have left its home since it began. */
export const setCallOn = (isCallOn: boolean) => useCallSlot.setState({ isCallOn })

export const useHasCalls = () => useCallSlot((slot) => slot.isAtHome || slot.isCallOn)

/** A call goes on, and the page on screen has no layout that would lead back to it. */
export const useNeedsCallBar = () => useCallSlot((slot) => slot.isCallOn && !slot.hasBar)
