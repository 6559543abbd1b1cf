import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { ChatMessage } from '#core/records/message.ts'
import { useChatActivity } from '#realtime/chat/use-chat-activity.ts'
import { serviceClock } from '#realtime/messages/page-messages.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { useNow } from '#ui/time/use-now.ts'
import { toast } from '#ui/toast.ts'
import { retryTurn } from './retry-turn.ts'
import { isInterrupted, unansweredMessage } from './unanswered.ts'

const CHECK_MS = 5000

interface InterruptedStripProps {
  conversationId: string
  messages: readonly ChatMessage[]
  userId: string | null
}

/** Offers to ask the assistant again for an answer that never came. */
export function InterruptedStrip({ conversationId, messages, userId }: InterruptedStripProps) {
  const { t } = useTranslation('chat')
  const unanswered = unansweredMessage(messages, userId, serviceClock)
  const now = useNow(CHECK_MS, unanswered !== null)
  const isAnybodyActive = useChatActivity(conversationId, userId).length > 0
  const [retriedAt, setRetriedAt] = useState(0)
  const [isRetrying, setRetrying] = useState(false)

  if (!unanswered || isAnybodyActive || !isInterrupted(unanswered, retriedAt, now)) return null
  const { messageId } = unanswered

  async function retry(): Promise<void> {
    setRetrying(true)
    try {
      await retryTurn(conversationId, messageId)
      setRetriedAt(Date.now())
    } catch {
      toast.error(t('window.retryFailed'))
    } finally {
      setRetrying(false)
    }
  }
  return (
    <div
      role="status"
      className="flex min-h-tap flex-none flex-wrap items-center justify-center gap-x-3 gap-y-1 border-t border-hairline px-gutter py-1.5 text-small text-text-secondary"
    >
      {t('window.interrupted')}
      <AppButton size="sm" variant="text" busy={isRetrying} onClick={() => void retry()}>
        {t('window.retryTurn')}
      </AppButton>
    </div>
  )
}
