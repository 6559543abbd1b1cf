import { useTranslation } from 'react-i18next'
import { Navigate, useNavigate, useParams } from 'react-router'
import { historyIndex } from '#core/navigation/back-stack.ts'
import { useScreenHeader } from '#ui/screen/screen-header.ts'
import { careGroupRowTitle } from '../list/row-text.ts'
import { ChatPane } from './ChatPane.tsx'
import { MissingConversation } from './MissingConversation.tsx'
import { useAddressedConversation } from './use-addressed-conversation.ts'
import '../texts.ts'

/**
 * The only chat that has a page where the assistant is the home: whoever looks after a child writes
 * there to the parents.
 */
export function CareGroupPage() {
  const { conversationId = '' } = useParams()
  return (
    <main className="mx-auto size-full max-w-[38.75rem] wide:max-w-[47.5rem]">
      <CareGroup key={conversationId} conversationId={conversationId} />
    </main>
  )
}

function CareGroup({ conversationId }: { conversationId: string }) {
  const { t, i18n } = useTranslation('chat')
  const { conversation, missing, retry } = useAddressedConversation(conversationId)
  const isCareGroup = conversation?.kind === 'care_group'
  const title = isCareGroup && careGroupRowTitle(conversation, t, i18n.language)
  const navigate = useNavigate()
  /** Leads back, mostly to the agreement about the care: a button there leads here. */
  const onBack = () => void (historyIndex() > 0 ? navigate(-1) : navigate('/', { replace: true }))
  const hasBar = useScreenHeader(title ? { title: <bdi>{title}</bdi>, onBack } : null)
  if (missing === 'loading' || missing === 'failed') {
    return <MissingConversation state={missing} onRetry={retry} />
  }
  if (!isCareGroup) return <Navigate to="/" replace />
  return (
    <ChatPane
      conversationId={conversationId}
      chatType={conversation.type}
      participants={conversation.participants.map((person) => person.userId)}
      conversation={conversation}
      embedded={hasBar}
    />
  )
}
