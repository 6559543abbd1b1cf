import { useEffect, useMemo, useState } from 'react'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import {
  useConversationBeyondList,
  useConversationList,
} from '#realtime/conversations/conversation-list.ts'
import { endsWithList } from '../composer/unsent-ends.ts'
import { forgetRemovedGroup, isRemovedGroup } from '../details/group/removed-groups.ts'
import { conversationsToShow } from '../list/use-chat-list.ts'
import { directConversationFromId } from './direct-conversation.ts'
import { useShownConversation } from './use-shown-conversation.ts'

/** Why there is no conversation, at least for now. */
export type MissingState = 'loading' | 'failed' | 'removed' | 'unknown'

type Addressed =
  | { conversation: Conversation; missing: null; isAwaited: boolean }
  | { conversation: null; missing: MissingState }

/**
 * The conversation of an address: as the service lists it or, between two people, as the id tells.
 * The list holds only the latest ones, so what is open stays until the service is known to have it
 * no longer.
 */
export function useAddressedConversation(conversationId: string): Addressed & { retry(): void } {
  const userId = useAuthStore((state) => state.userId)
  const list = useConversationList()
  const { data, refetch } = list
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

  // Until the list is read again, the conversation may be newer than it.
  const [isSought, setSought] = useState(false)
  const isMissing = data !== undefined && !listed
  const mustSeek = isMissing && !isSought
  useEffect(() => {
    if (mustSeek) void refetch().then(() => setSought(true))
  }, [mustSeek, refetch])
  const isBeyond = isMissing && isSought && data.hasMore
  const beyond = useConversationBeyondList(conversationId, isBeyond)

  const reading = isBeyond ? beyond : list
  const isUnheard = reading.isError || reading.isPaused
  const isRemoved = isMissing && isRemovedGroup(conversationId)
  // An answer that was kept from an earlier opening says nothing about this one.
  const isNotBeyond = beyond.data === null && beyond.isFetchedAfterMount
  const isNowhere = isMissing && isSought && !isUnheard && (!isBeyond || isNotBeyond)
  const isGone = !unlisted && (isRemoved || isNowhere)
  const known = listed ?? (isNowhere ? null : beyond.data)
  const shown = useShownConversation(known ?? (isGone ? null : undefined))
  const conversation = shown ?? unlisted

  // Only when it appears: the list may still hold a group for a moment after a removal.
  const isThere = conversation !== null
  const isInList = isThere && !unlisted
  useEffect(() => {
    if (isThere) forgetRemovedGroup(conversationId)
    if (isInList) endsWithList(conversationId)
  }, [isThere, isInList, conversationId])

  const retry = () => void reading.refetch()
  const isAwaited = !shown && !isUnheard && !isNowhere
  if (conversation) return { conversation, missing: null, isAwaited, retry }
  const unheard = isUnheard ? 'failed' : isNowhere ? 'unknown' : 'loading'
  return { conversation, missing: isRemoved ? 'removed' : unheard, retry }
}
