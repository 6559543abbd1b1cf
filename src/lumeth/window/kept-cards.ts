import { holdPage } from '#core/page/hold-page.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import type { CareCard } from '../api/records.ts'

interface KeptCard {
  card: CareCard
  readAt: number
  letPageGo?: () => void
}

/**
 * What a host cannot do without while the child is there, by window. The service closes the card at the
 * planned end, and a child may stay longer. In memory alone: it is another family's.
 */
const cards = new Map<string, KeptCard>()
onSignOut('stores', () => [...cards.keys()].forEach(dropCard))

export const keptCard = (windowId: string) => cards.get(windowId)

export function dropCard(windowId: string): void {
  cards.get(windowId)?.letPageGo?.()
  cards.delete(windowId)
}

/** Whom to call, and the medicines. */
export function keepCard(windowId: string, card: CareCard): void {
  dropCard(windowId)
  cards.set(windowId, { card: { ...card, photos: [], sections: [] }, readAt: Date.now() })
}

/** From when on a reload would take the card away, until it is read anew or dropped. */
export function holdCard(windowId: string): void {
  const kept = cards.get(windowId)
  if (kept) kept.letPageGo ??= holdPage()
}
