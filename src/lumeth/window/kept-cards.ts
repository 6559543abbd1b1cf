import { onSignOut } from '#core/session/on-sign-out.ts'
import type { CareCard } from '../api/records.ts'

/**
 * What a host cannot do without while the child is there, by window. The service closes the card at the
 * planned end, and a child may stay longer. In memory alone: it is another family's.
 */
export const keptCards = new Map<string, { card: CareCard; readAt: number }>()
onSignOut('stores', () => keptCards.clear())

/** Whom to call, and the medicines. */
export const keepCard = (windowId: string, card: CareCard) =>
  keptCards.set(windowId, { card: { ...card, photos: [], sections: [] }, readAt: Date.now() })
