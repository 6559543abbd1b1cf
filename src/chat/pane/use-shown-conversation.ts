import { replaceEqualDeep } from '@tanstack/react-query'
import { useState } from 'react'
import type { Conversation } from '#core/records/conversation.ts'

/**
 * The conversation without what only the list shows of it. That changes with every message, and the
 * whole window would be drawn again. While nobody knows of it (undefined), it stays as it was.
 */
export function useShownConversation(listed: Conversation | null | undefined): Conversation | null {
  const [shown, setShown] = useState<Conversation | null>(null)
  if (listed === undefined) return shown
  const next = listed && { ...listed, unreadCount: 0, latestStartedAt: null, metadata: null }
  const kept = replaceEqualDeep(shown, next)
  if (kept !== shown) setShown(kept)
  return kept
}
