import { useEffect, useMemo } from 'react'
import type { Conversation } from '#core/records/conversation.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { conversationSettingsApi } from '#realtime/conversations/conversations-client.ts'
import { blockUser } from '#realtime/messages/page-messages.ts'
import { ChatV2Api } from '#realtime/operations/chat-v2-api.ts'
import { toast } from '#ui/toast.ts'
import { peerOf } from '../list/row-text.ts'
import { createBlockStatus } from './block-status.ts'

const parts = {
  onUserBlocked: ChatV2Api.onUserBlocked,
  onUserUnblocked: ChatV2Api.onUserUnblocked,
  getBlockStatus: conversationSettingsApi.getBlockStatus,
  blockUser: (userId: string) => blockUser(userId),
  unblockUser: ChatV2Api.unblockUserDirect,
  showError: (text: string) => toast.error(text),
  samePersonCheck,
}

/** Whether the other one of two is blocked, and how to change that. Groups have no such person. */
export function useBlockStatus(conversation: Conversation) {
  const ownUserId = useAuthStore((state) => state.userId)
  const peerUserId = peerOf(conversation, ownUserId)?.userId || null

  const status = useMemo(() => createBlockStatus(peerUserId ?? '', parts), [peerUserId])
  const blockedByMe = status.useStatus((state) => state.blockedByMe)
  useEffect(() => (peerUserId ? status.watch() : undefined), [status, peerUserId])

  const noPeer = async () => false
  return {
    blockedByMe,
    peerUserId,
    block: peerUserId ? status.block : noPeer,
    unblock: peerUserId ? status.unblock : noPeer,
  }
}
