import { useCallback, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import type { Conversation } from '#core/records/conversation.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { ChatV2Api } from '#realtime/operations/chat-v2-api.ts'
import { localizeDigits } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { createForwarding, type ForwardResult } from './forward-messages.ts'

/** There is one for the page: whoever comes back to a chat may repeat there what got no answer. */
const { forwardMessages, forget } = createForwarding(ChatV2Api, samePersonCheck)
onSignOut('stores', forget)

/** The selected messages, in the order of the chat, without those that were deleted meanwhile. */
export const selectedOf = (messages: readonly ChatMessage[], selectedIds: readonly string[]) =>
  messages.filter(({ _id, deletedAt }) => !deletedAt && selectedIds.includes(_id))

/** Forwards the selected messages to whoever is picked, and says what became of them. */
export function useForwarding(messages: readonly ChatMessage[]) {
  const { t, i18n } = useTranslation('chat')
  const [isPicking, setPicking] = useState(false)
  const [receiverId, setReceiverId] = useState<string | null>(null)

  function report({ sent, failed, withoutMedia }: ForwardResult): void {
    if (withoutMedia > 0) toast(t('actions.forwardMediaUnsupported'))
    if (failed > 0) {
      const num = localizeDigits(failed, i18n.language)
      toast.error(t('actions.forwardFailed', { count: failed, num }))
    } else if (sent > 0) toast.success(t('actions.forwarded'))
  }

  async function forwardTo({ conversationId }: Conversation): Promise<void> {
    if (receiverId) return
    setReceiverId(conversationId)
    const { selectedMessageIds, exitSelection } = useChatUiStore.getState()
    const selected = selectedOf(messages, selectedMessageIds)
    try {
      const result = await forwardMessages(conversationId, selected)
      if (!result) return
      setPicking(false)
      // A slow network leaves time to begin another selection, here or in another chat.
      if (useChatUiStore.getState().selectedMessageIds === selectedMessageIds) exitSelection()
      report(result)
    } finally {
      setReceiverId(null)
    }
  }

  return {
    isPicking,
    setPicking,
    receiverId,
    forwardTo,
    pick: useCallback(() => setPicking(true), []),
  }
}
