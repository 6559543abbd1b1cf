/*
 * Keeps unsaved report texts in memory, and gives `holdPageWhile` a condition that is true while
 * the map has an entry, so a report left blank must have none.
 */
import { createStore } from 'zustand'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

const NOTHING_WRITTEN = { notes: '', outcome: '', reason: '' }
export type ReportTexts = typeof NOTHING_WRITTEN

/** Unsaved reports, by booking. They outlast a press on the tab bar, and never reach the device's storage. */
const drafts = createStore<ReadonlyMap<string, ReportTexts>>()(() => new Map())

export const draftOf = (bookingId: string) => drafts.getState().get(bookingId) ?? NOTHING_WRITTEN

export function keepDraft(bookingId: string, texts: ReportTexts): void {
  // Copied first, because the store tells its subscribers nothing when it is handed the same map
  // again.
  const next = new Map(drafts.getState())
  if (Object.values(texts).some((text) => text.trim())) next.set(bookingId, texts)
  else next.delete(bookingId)
  drafts.setState(next, true)
}

export const forgetDraft = (bookingId: string) => keepDraft(bookingId, NOTHING_WRITTEN)

holdPageWhile(drafts, ({ size }) => size > 0)

onSignOut('stores', () => drafts.setState(new Map(), true))
