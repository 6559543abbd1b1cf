import type { ChatMessage } from '#core/records/message.ts'
import { useChatActivity } from '#realtime/chat/use-chat-activity.ts'
import { serviceClock } from '#realtime/messages/page-messages.ts'
import { useNow } from '#ui/time/use-now.ts'
import { AssistantThinkingBubble } from './AssistantThinkingBubble.tsx'
import { supposedThinking, unansweredMessage } from './unanswered.ts'
import { useRefreshAfterAnswer } from './use-refresh-after-answer.ts'

const CHECK_MS = 5000

interface AssistantTailProps {
  conversationId: string
  /** Those that are loaded. */
  messages: readonly ChatMessage[]
  userId: string | null
  isPractitionerAssistant: boolean
}

/** The end of a talk with an assistant: what it is doing, and what its answers lead to. */
export function AssistantTail(props: AssistantTailProps) {
  const { conversationId, messages, userId, isPractitionerAssistant } = props
  const [activity] = useChatActivity(conversationId, userId)
  const unanswered = isPractitionerAssistant
    ? unansweredMessage(messages, userId, serviceClock)
    : null
  const now = useNow(CHECK_MS, unanswered !== null)
  useRefreshAfterAnswer(messages)
  return <AssistantThinkingBubble activity={activity ?? supposedThinking(unanswered, now)} />
}
