import { useEffect } from 'react'
import { queryClient } from '#core/cache/query-client.ts'
import { systemClock } from '#core/page/clock.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { chatTexts } from '#realtime/operations/chat-texts.ts'
import { onChatV2Event } from '#realtime/operations/chat-v2-api.ts'
import { toast } from '#ui/toast.ts'
import { followGroupMembership } from './group-membership.ts'
import { rememberRemovedGroup } from './removed-groups.ts'

const NOTICE_MS = 6000

async function tellOfRemoval(conversationId: string): Promise<void> {
  rememberRemovedGroup(conversationId)
  // An open chat does without the texts of its details.
  await import('../texts.ts')
  const t = chatTexts()
  toast(t('group.removedNotice'), { id: `removed-${conversationId}`, duration: NOTICE_MS })
}

/** Keeps an open group current, and tells the person at once when they are no longer in it. */
export function useGroupMembershipEvents(conversationId: string, enabled: boolean): void {
  useEffect(() => {
    if (!enabled || !conversationId) return undefined
    return followGroupMembership(conversationId, {
      cache: queryClient,
      clock: systemClock,
      on: onChatV2Event,
      ownUserId: () => useAuthStore.getState().userId,
      onRemoved: (id) => void tellOfRemoval(id),
    })
  }, [conversationId, enabled])
}
