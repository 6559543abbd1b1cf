import { memo, useCallback, useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { canOpenMessageInfo } from '#realtime/chat/message-info.ts'
import { useReceiptsStore } from '#realtime/chat/receipts.ts'
import { ErrorBoundary } from '#ui/errors/ErrorBoundary.tsx'
import { senderIdOf } from '../../message/bubble-facts.ts'
import { KeepRowContext } from '../../message/keep-drawn.ts'
import { MessageBubble } from '../../message/MessageBubble.tsx'
import type { SharedBubbleProps } from '../../message/message-bubble-props.ts'
import { CentredNote } from '../../message/notices/CentredNote.tsx'
import { readStatusFor } from '../receipts/receipts.ts'

/** What all messages of a window have in common. It keeps its identity as long as nothing changes. */
export interface SharedRowProps extends SharedBubbleProps {
  isBotConversation: boolean
  seenTicksAllowed: boolean
  /** The person hides what they have seen. */
  mySeenOff: boolean
  /** Roles by user id, in rooms. */
  senderRoles?: ReadonlyMap<string, string>
}

interface MessageRowProps {
  message: ChatMessage
  /** The message that this one answers, if it is loaded. */
  answered: ChatMessage | undefined
  /** Stands above the first message of a day. */
  day: string | null
  startsRun: boolean
  isNew: boolean
  isHighlighted: boolean
  isLatestBotAnswer: boolean
  /** Keeps the row drawn until the returned function is called. */
  keepDrawn(messageId: string): () => void
  shared: SharedRowProps
}

/** A message in its place. It is drawn again only when something of its own has changed. */
export const MessageRow = memo(function MessageRow(props: MessageRowProps) {
  const { message, answered, day, startsRun, keepDrawn, shared } = props
  const { isBotConversation, seenTicksAllowed, mySeenOff, senderRoles, ...common } = shared
  const { _id: messageId } = message
  const senderId = senderIdOf(message)
  const isOwn = senderId === shared.currentUserId
  const readStatus = useReadStatus(message, isOwn, shared)
  const selecting = useChatUiStore((state) => state.selectionMode)
  const selected = useChatUiStore((state) => state.selectedMessageIds.includes(messageId))
  const isTapped = useChatUiStore((state) => state.mobileActionsMessageId === messageId)
  const findMessage = useCallback(
    (id: string) => (answered?._id === id ? answered : undefined),
    [answered],
  )
  const keepRow = useCallback(() => keepDrawn(messageId), [keepDrawn, messageId])
  // Without its row the keyboard would be nowhere, and scroll the list no further.
  const [hasFocus, setFocus] = useState(false)
  useEffect(() => (hasFocus ? keepRow() : undefined), [hasFocus, keepRow])
  const { conversationType } = common
  const hasInfo = canOpenMessageInfo({ isOwn, conversationType, isBotConversation })

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: it only notices what happens inside.
    <div
      onFocus={() => setFocus(true)}
      onBlur={({ currentTarget, relatedTarget }) => setFocus(currentTarget.contains(relatedTarget))}
      className={startsRun || day !== null ? 'pt-4' : 'pt-1'}
    >
      {day !== null && <DaySeparator day={day} />}
      <ErrorBoundary fallback={<UnshownMessage />}>
        <KeepRowContext value={keepRow}>
          <MessageBubble
            {...common}
            message={message}
            isOwn={isOwn}
            showAvatar={startsRun}
            showSenderName={!isOwn && conversationType !== 'direct'}
            showReadIndicator={isOwn && seenTicksAllowed}
            readStatus={readStatus}
            latestBotAnswer={props.isLatestBotAnswer}
            senderRole={senderRoles?.get(senderId)}
            forceActionsVisible={common.enableMobileActions && isTapped}
            animateOnMount={props.isNew}
            highlighted={props.isHighlighted}
            selecting={selecting}
            selected={selected}
            findMessage={findMessage}
            onOpenInfo={hasInfo ? common.onOpenInfo : undefined}
          />
        </KeepRowContext>
      </ErrorBoundary>
    </div>
  )
})

/** Follows the receipts, but changes only with this message's own ticks. */
function useReadStatus(message: ChatMessage, isOwn: boolean, shared: SharedRowProps) {
  const { conversationId, seenTicksAllowed, mySeenOff } = shared
  return useReceiptsStore(({ peerSeenUpToSeq, peerDeliveredUpToSeq }) =>
    readStatusFor({
      isOwn,
      seenTicksAllowed,
      mySeenOff,
      serverSeq: message.serverSeq,
      peerSeenUpToSeq: peerSeenUpToSeq.get(conversationId) ?? 0,
      peerDeliveredUpToSeq: peerDeliveredUpToSeq.get(conversationId) ?? 0,
    }),
  )
}

/** Anybody can send anything: a message that cannot be drawn must not take the chat along. */
function UnshownMessage() {
  const { t } = useTranslation('chat')
  return <CentredNote>{t('message.cannotShow')}</CentredNote>
}

function DaySeparator({ day }: { day: string }) {
  return (
    <div className="flex justify-center pb-4">
      <span className="rounded-pill bg-cream-warm px-3 py-1 text-caption font-semibold text-text-secondary">
        {day}
      </span>
    </div>
  )
}
