import { useMemo } from 'react'
import type { Conversation, ConversationParticipant } from '#core/records/conversation.ts'
import { ChatWindow } from '../window/ChatWindow.tsx'
import type { ChatWindowProps } from '../window/chat-window-props.ts'
import { type ChatFeatures, resolveChatFeatures } from './chat-features.ts'
import { namelessPerson, unlistedConversation } from './direct-conversation.ts'

interface ChatPaneProps
  extends Pick<
    ChatWindowProps,
    | 'embedded'
    | 'isAwaited'
    | 'pausedText'
    | 'autoFocusInput'
    | 'allowAttachments'
    | 'voiceMaxMs'
    | 'jumpRequest'
    | 'senderRoles'
    | 'roomModeration'
    | 'roomSearchOpen'
    | 'onRoomSearchOpenChange'
  > {
  conversationId: string
  chatType: Conversation['type']
  /** User ids. */
  participants: readonly string[]
  /** The same people, where their names are known. */
  people?: readonly ConversationParticipant[]
  title?: string
  /** Where the caller has none, one is made up from the rest. */
  conversation?: Conversation
  features?: Partial<ChatFeatures>
  onStartCall?: ChatWindowProps['onStartCall']
}

const placeNoCall = () => undefined

/** How every screen shows a conversation. Each conversation gets a window of its own. */
export function ChatPane({
  conversationId,
  chatType,
  participants,
  people,
  title,
  conversation,
  features: wanted,
  embedded = false,
  onStartCall = placeNoCall,
  ...rest
}: ChatPaneProps) {
  const features = useMemo(
    () => resolveChatFeatures(chatType, wanted, embedded),
    [chatType, wanted, embedded],
  )
  const unlisted = useMemo(
    () =>
      unlistedConversation({
        conversationId,
        type: chatType,
        title: title ?? null,
        participants: people
          ? people.map((person) => ({ ...namelessPerson(person.userId), ...person }))
          : participants.map(namelessPerson),
      }),
    [conversationId, chatType, title, people, participants],
  )
  return (
    <ChatWindow
      key={conversationId}
      {...rest}
      conversation={conversation ?? unlisted}
      onStartCall={onStartCall}
      embedded={embedded}
      commentsDisabled={chatType === 'room' && !features.comments}
      seenReceipts={features.seenReceipts}
      quickReactionsOnly={features.quickReactionsOnly}
      memberProfile={features.memberProfile}
    />
  )
}
