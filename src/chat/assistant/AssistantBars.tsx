import { featureFlags } from '#core/config/feature-flags.ts'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { useOutboxEntries } from '#realtime/outbox/page-outbox-store.ts'
import { AssistantSuggestions } from './AssistantSuggestions.tsx'
import { InterruptedStrip } from './InterruptedStrip.tsx'
import { QuickAnswers } from './QuickAnswers.tsx'
import { assistantSuggestions, awaitsFirstWords } from './suggestions.ts'
import { useTodayHasSomething } from './use-today-has-something.ts'

interface AssistantBarsProps {
  conversationId: string
  messages: readonly ChatMessage[]
  /** Whether the messages are loaded; false after a reading that failed. */
  isLoaded: boolean
  userId: string | null
  isPractitionerAssistant: boolean
  /** Whether the family has accepted the assistant; practitioners are asked elsewhere. */
  hasAccepted: boolean
  onSend: (text: string, isForNow?: boolean) => void
}

/** What can be said to an assistant with one press. Stands above the composer. */
export function AssistantBars(props: AssistantBarsProps) {
  const { conversationId, messages, userId, isPractitionerAssistant, onSend } = props
  return (
    <>
      <QuickAnswers {...{ conversationId, messages, isPractitionerAssistant, onSend }} />
      {!isPractitionerAssistant && (
        <>
          <InterruptedStrip {...{ conversationId, messages, userId }} />
          <FirstWords {...props} />
        </>
      )}
    </>
  )
}

function FirstWords(props: AssistantBarsProps) {
  const { conversationId, messages, isLoaded, userId, hasAccepted, onSend } = props
  const isSelecting = useChatUiStore((state) => state.selectionMode)
  const hasPending = useOutboxEntries(conversationId).length > 0
  const chat = { isConsented: hasAccepted, isLoaded, userId, messages, hasPending }
  const todayHasSomething = useTodayHasSomething(awaitsFirstWords(chat))
  const keys = assistantSuggestions({ ...chat, todayHasSomething, skills: featureFlags.skills() })
  return <AssistantSuggestions keys={isSelecting ? [] : keys} onAsk={onSend} />
}
