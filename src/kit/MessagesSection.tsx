import { type ReactNode, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import '#chat/texts.ts'
import { OutboxEntryRow } from '#chat/message/bubble/OutboxEntryRow.tsx'
import { MessageBubble } from '#chat/message/MessageBubble.tsx'
import type { MessageBubbleProps } from '#chat/message/message-bubble-props.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { ASSISTANT_UID } from '#lib/messages/bot-ids.ts'
import { toast } from '#ui/toast.ts'
import { KitBlock } from './KitBlock.tsx'
import { sampleMedia } from './sample-media.ts'
import { sampleMessages } from './sample-messages.ts'

const say = (what: string) => (messageId: string) => toast(`${what} ${messageId}`)
const callbacks = {
  onOpenComments: say('onOpenComments'),
  onOpenInfo: say('onOpenInfo'),
  onOpenSenderProfile: say('onOpenSenderProfile'),
} satisfies Partial<MessageBubbleProps>

const READ = ['seen', 'delivered', 'sent'] as const

/** Messages in all their forms. */
export function MessagesSection() {
  const { language } = useTranslation().i18n
  const [{ picture, otherVoice }] = useState(sampleMedia)
  const samples = useMemo(
    () => sampleMessages(language, picture, otherVoice),
    [language, picture, otherVoice],
  )
  const { me, participants, family, events, assistant, pending } = samples
  const [selected, setSelected] = useState<readonly string[]>([])
  const [tapped, setTapped] = useState('')
  const toggle = (id: string) =>
    setSelected((ids) => (ids.includes(id) ? ids.filter((each) => each !== id) : [...ids, id]))

  const bubbles = (messages: readonly ChatMessage[], rest: Partial<MessageBubbleProps> = {}) =>
    messages.map((message, index) => {
      const isFirst = messages[index - 1]?.senderId !== message.senderId
      return (
        <div key={message._id} className={isFirst ? 'pt-4' : 'pt-1'}>
          <MessageBubble
            {...{ message, participants, ...callbacks }}
            isOwn={message.senderId === me}
            conversationId="sample"
            conversationType="group"
            currentUserId={me}
            showAvatar={isFirst}
            showSenderName
            showReadIndicator
            readStatus={READ[index % READ.length]}
            mentionChips
            mentionMembers={participants}
            findMessage={(id) => messages.find(({ _id }) => _id === id)}
            selecting={selected.length > 0}
            selected={selected.includes(message._id)}
            onEnterSelection={toggle}
            onToggleSelect={toggle}
            enableMobileActions
            forceActionsVisible={tapped === message._id}
            onMobileMessageTap={(id) => setTapped(id === tapped ? '' : id)}
            {...rest}
          />
        </div>
      )
    })
  return (
    <>
      <Chat title="MessageBubble · OutboxEntryRow">
        {bubbles(family)}
        {pending.map((row) => (
          <div key={row.messageId} className="pt-1">
            <OutboxEntryRow row={row} onRetry={say('onRetry')} onDelete={say('onDelete')} />
          </div>
        ))}
      </Chat>
      <Chat title="MessageBubble: events, calls, hostile texts">{bubbles(events)}</Chat>
      <Chat title="MessageBubble: the assistant">
        {bubbles(assistant, {
          conversationType: 'direct',
          participants: [{ userId: me }, { userId: ASSISTANT_UID }],
          copyOnly: true,
          latestBotAnswer: true,
          showReadIndicator: false,
        })}
      </Chat>
    </>
  )
}

function Chat({ title, children }: { title: string; children: ReactNode }) {
  return (
    <KitBlock title={title} className="wide:col-span-6">
      <div>{children}</div>
    </KitBlock>
  )
}
