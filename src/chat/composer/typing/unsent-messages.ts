import { create } from 'zustand'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { type DisappearingTimer, disappearingTimerOptions } from '../timer/disappearing-timers.ts'

interface Unsent {
  text: string
  /** Stays with the text, or what was meant to disappear would be sent for good. */
  timer: DisappearingTimer
}

export const NOTHING_UNSENT: Unsent = { text: '', timer: disappearingTimerOptions[0] }

/** By conversation. It outlasts the window: a notification may lead away in the middle of a word. */
const useUnsentMessages = create<ReadonlyMap<string, Unsent>>()(() => new Map())

export const useUnsent = (conversationId: string): Unsent =>
  useUnsentMessages((all) => all.get(conversationId) ?? NOTHING_UNSENT)

export function changeUnsent(conversationId: string, change: Partial<Unsent>): void {
  const all = useUnsentMessages.getState()
  const unsent = { ...(all.get(conversationId) ?? NOTHING_UNSENT), ...change }
  useUnsentMessages.setState(new Map(all).set(conversationId, unsent), true)
}

holdPageWhile(useUnsentMessages, (all) => [...all.values()].some(({ text }) => text.trim()))

onSignOut('stores', () => useUnsentMessages.setState(new Map(), true))
