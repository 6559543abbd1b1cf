import { useEffect, useMemo, useState } from 'react'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useConversationList } from '#realtime/conversations/conversation-list.ts'
import { forgetRemovedGroup, isRemovedGroup } from '../details/group/removed-groups.ts'
import { conversationsToShow } from '../list/use-chat-list.ts'
import { directConversationFromId } from './direct-conversation.ts'
import { useShownConversation } from './use-shown-conversation.ts'

/** Why there is no conversation, at least for now. */
export type MissingState = 'loading' | 'failed' | 'removed' | 'unknown'

type Addressed =
  { conversation: Conversation; missing: null } | { conversation: null; missing: MissingState }

/** The conversation of an address: as the list has it or, between two people, as the id tells. */
export function useAddressedConversation(conversationId: string): Addressed & { retry(): void } {
  const userId = useAuthStore((state) => state.userId)
  const { data, isError, isPaused, refetch } = useConversationList()
  const listed = useMemo(
    () =>
      // Whatever somebody looks for in the list, the open conversation stays.
      conversationsToShow(data?.conversations ?? [], '', userId).find(
        (each) => each.conversationId === conversationId,
      ),
    [data, userId, conversationId],
  )
  const unlisted = useMemo(
    () => directConversationFromId(conversationId, userId),
    [conversationId, userId],
  )
  const conversation = useShownConversation(listed ?? unlisted)

  // Only when it appears: the list may still hold a group for a moment after a removal.
  const isThere = conversation !== null
  useEffect(() => {
    if (isThere) forgetRemovedGroup(conversationId)
  }, [isThere, conversationId])

  // Until then it may be newer than the list.
  const [isSought, setSought] = useState(false)
  const mustSeek = data !== undefined && !isThere && !isSought
  useEffect(() => {
    if (mustSeek) void refetch().then(() => setSought(true))
  }, [mustSeek, refetch])

  const retry = () => void refetch()
  if (conversation) return { conversation, missing: null, retry }
  const isRemoved = data && isRemovedGroup(conversationId)
  const isSeeking = !data || !isSought
  const unheard = isError || isPaused ? 'failed' : isSeeking ? 'loading' : 'unknown'
  return { conversation, missing: isRemoved ? 'removed' : unheard, retry }
}
