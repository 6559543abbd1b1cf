import { type RefObject, useCallback } from 'react'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import type { useChatMessages } from '#realtime/messages/use-chat-messages.ts'
import type { SendMessage } from '../../composer/message-composer-props.ts'
import { forgetSavedEdit } from '../../composer/unsent-messages.ts'
import type { MessageListHandle } from '../reading/VirtualMessages.tsx'

type Messages = ReturnType<typeof useChatMessages>

/** What happens to the words that leave the composer. */
export function useWriting(
  conversationId: string,
  { sendMessage, editMessage }: Pick<Messages, 'sendMessage' | 'editMessage'>,
  list: RefObject<MessageListHandle | null>,
) {
  const send: SendMessage = useCallback(
    (...message) => {
      sendMessage(...message)
      useChatUiStore.getState().setReplyingTo(null)
      requestAnimationFrame(() => list.current?.scrollToLatest('auto'))
    },
    [sendMessage, list],
  )

  /** A refused edit stays open, with its text; why it was refused has been said by then. */
  const saveEdit = useCallback(
    async (text: string) => {
      const { editingMessageId } = useChatUiStore.getState()
      if (!editingMessageId || !text.trim()) return
      const isSaved = await editMessage(editingMessageId, text).then(
        () => true,
        () => false,
      )
      if (!isSaved) return
      forgetSavedEdit(conversationId, editingMessageId, text)
      const now = useChatUiStore.getState()
      if (now.editingMessageId === editingMessageId && now.editingText === text) now.cancelEdit()
    },
    [conversationId, editMessage],
  )

  return { send, saveEdit }
}
