import { useCallback } from 'react'
import type { MessageAttachment } from '#core/records/message.ts'
import { useLiveMessages } from '../live/page-live.ts'
import type { DeleteScope } from '../operations/chat-v2-api.ts'
import type { OutgoingFile } from '../outbox/outbox-store.ts'
import { enqueueOutgoingMessage } from '../outbox/page-outbox.ts'
import { useConversationMessages } from './use-conversation-messages.ts'
import { useDeleteMessage, useEditMessage } from './use-message-actions.ts'

/** Everything that a chat window needs of its conversation's messages, kept current while it is open. */
export function useChatMessages(conversationId: string) {
  useLiveMessages(conversationId)
  const { fetchOlderMessages, isFetchingOlder, ...reading } =
    useConversationMessages(conversationId)
  const { mutateAsync: edit, isPending: isEditing } = useEditMessage()
  const { mutateAsync: remove, isPending: isDeleting } = useDeleteMessage()

  const sendMessage = useCallback(
    (
      text: string,
      replyTo?: string,
      attachments?: readonly MessageAttachment[],
      expiresInMs?: number,
      files?: readonly OutgoingFile[],
    ): void => {
      const isEmpty = !text.trim() && !attachments?.length && !files?.length
      if (!conversationId || isEmpty) return
      enqueueOutgoingMessage({ conversationId, text, replyTo, attachments, expiresInMs, files })
    },
    [conversationId],
  )

  const editMessage = useCallback(
    async (messageId: string, newText: string): Promise<void> => {
      if (conversationId && newText.trim()) await edit({ conversationId, messageId, newText })
    },
    [conversationId, edit],
  )

  const deleteMessage = useCallback(
    async (messageId: string, scope?: DeleteScope): Promise<void> => {
      if (conversationId) await remove({ conversationId, messageId, scope })
    },
    [conversationId, remove],
  )

  return {
    ...reading,
    isLoadingMore: isFetchingOlder,
    loadOlderMessages: fetchOlderMessages,
    isEditing,
    isDeleting,
    sendMessage,
    editMessage,
    deleteMessage,
  }
}
