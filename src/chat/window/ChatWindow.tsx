import { useCallback, useEffect, useLayoutEffect, useMemo, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { setConversationUnread } from '#core/cache/conversation-lists.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import { useStartCall } from '#core/live/call-slot.ts'
import { unknownPersonLabel } from '#core/people/display-name.ts'
import type { Conversation } from '#core/records/conversation.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { useShellStore } from '#core/shell-state/shell-store.ts'
import { isHiddenFamilyMessage } from '#lib/messages/family-messages.ts'
import { CareHandoverBar } from '#lumeth/lazy-screens.ts'
import { useLiveMessages } from '#realtime/chat/page-live.ts'
import { useConversationMessages } from '#realtime/messages/use-conversation-messages.ts'
import { outboxEntriesOf } from '#realtime/outbox/outbox-store.ts'
import { enqueueOutgoingMessage } from '#realtime/outbox/page-outbox.ts'
import { useOutboxStore } from '#realtime/outbox/page-outbox-store.ts'
import { bottomClearance } from '#ui/bottom-clearance.ts'
import { AfterPaint } from '#ui/screen/AfterPaint.tsx'
import { lazyPart } from '#ui/screen/lazy-part.ts'
import { AssistantBars } from '../assistant/AssistantBars.tsx'
import { AssistantTail } from '../assistant/AssistantTail.tsx'
import { FamilyConsent } from '../assistant/FamilyConsent.tsx'
import { useFamilyBotConsent } from '../assistant/use-family-bot-consent.ts'
import { addAttachments } from '../composer/attachments/attachment-tray.ts'
import type { WrittenMessage } from '../composer/MessageComposer.tsx'
import { forgetUntouchedEdit } from '../composer/unsent-messages.ts'
import { useGroupMembershipEvents } from '../details/group/use-group-membership-events.ts'
import { SearchJumpBar } from '../details/search/SearchJumpBar.tsx'
import { ConversationActivity } from '../list/ConversationActivity.tsx'
import { useBlockStatus } from '../people/use-block-status.ts'
import type { ChatWindowProps } from './chat-window-props.ts'
import { type ConversationFacts, conversationFacts } from './conversation-facts.ts'
import { SelectionBar } from './forwarding/SelectionBar.tsx'
import { useForwarding } from './forwarding/use-forwarding.ts'
import { ChatHeader } from './header/ChatHeader.tsx'
import { ConnectionBanner } from './header/ConnectionBanner.tsx'
import { MessageList } from './reading/MessageList.tsx'
import { PendingMessages } from './reading/PendingMessages.tsx'
import { useSearchJumps } from './reading/use-search-jumps.ts'
import { useSharedRowProps } from './reading/use-shared-row-props.ts'
import type { MessageListHandle } from './reading/VirtualMessages.tsx'
import { useAnySheet } from './use-any-sheet.ts'
import { useWindowSheets } from './use-window-sheets.ts'
import { ComposerArea } from './writing/ComposerArea.tsx'
import { composerBar, mayComment } from './writing/composer-bar.ts'
import '../texts.ts'

const ChatSheets = lazyPart(() => import('./ChatSheets.tsx').then((m) => m.ChatSheets), useAnySheet)

const { setChatPlace } = useShellStore.getState()

/** What floats over the page must not lie over anything that can be pressed below the messages. */
const keepClear = (foot: HTMLElement | null) => (foot ? bottomClearance.register(foot) : undefined)

/** One conversation: who is in it, what was said, and where to write. */
export function ChatWindow(props: ChatWindowProps) {
  const { conversation, embedded = false, commentsDisabled = false } = props
  const { conversationId, participants, careGroup } = conversation
  const userId = useAuthStore((state) => state.userId)
  const facts = useMemo(() => conversationFacts(conversation, userId), [conversation, userId])
  const title = useConversationTitle(conversation, facts)
  useLiveMessages(conversationId)
  const reading = useConversationMessages(conversationId)
  const messages = useListedMessages(reading.messages)
  const list = useRef<MessageListHandle>(null)
  const isSelecting = useChatUiStore((state) => state.selectionMode)
  const canCall = useStartCall() !== null
  const isCareOver = useIsCareOver(conversation)
  const block = useBlockStatus(conversation)
  const sheets = useWindowSheets(conversationId, facts, embedded)
  const forwarding = useForwarding(messages)
  const {
    search,
    isLoading: isReaching,
    hasFailed,
    jumpToMatch,
    step,
    close,
  } = useSearchJumps(list)
  const { isAssistant, isPractitionerAssistant } = facts
  const allowAttachments = (props.allowAttachments ?? true) && !isPractitionerAssistant
  const isFamilyAssistant = isAssistant && !isPractitionerAssistant
  const hasAccepted = useFamilyBotConsent(isFamilyAssistant).consentStatus === 'ACCEPTED'
  useOpenedChat(conversationId)
  useGroupMembershipEvents(conversationId, facts.isGroupLike)

  const send = useCallback(
    (message: WrittenMessage) => {
      enqueueOutgoingMessage({ conversationId, ...message })
      requestAnimationFrame(() => list.current?.scrollToLatest('auto'))
    },
    [conversationId],
  )

  const bar = composerBar({
    needsConsent: isFamilyAssistant && !hasAccepted,
    hasLeft: Boolean(conversation.left),
    isCareOver,
    isPaused: props.pausedText !== undefined,
    commentsDisabled,
    isAdminOnlyForMe: facts.isAdminOnlyForMe,
    blockedByMe: block.blockedByMe,
  })
  const shared = useSharedRowProps(props, facts, userId, {
    canWrite: bar === null,
    openInfo: sheets.setInfoMessageId,
    openProfile: sheets.setMemberId,
  })
  return (
    <section
      className={`mx-auto flex size-full min-h-0 flex-col bg-page ${
        embedded ? '' : 'max-w-[38.75rem] border-hairline small:border-x wide:max-w-[47.5rem]'
      }`}
    >
      {!embedded && (
        <h1 className="sr-only">
          <span aria-busy={props.isAwaited && title === unknownPersonLabel()}>{title}</span>
        </h1>
      )}
      {isSelecting && <SelectionBar messages={messages} onForward={forwarding.pick} />}
      {!isSelecting && !embedded && (
        <ChatHeader
          {...{ conversation, facts, title, userId }}
          blockedByMe={block.blockedByMe}
          onStartCall={canCall ? props.onStartCall : undefined}
          onOpenDetails={sheets.openDetails}
        />
      )}
      <ConnectionBanner />
      {careGroup && facts.isCareGroup && !isCareOver && featureFlags.lumeth() && (
        <CareHandoverBar windowId={careGroup.windowId} />
      )}
      <MessageList
        ref={list}
        label={title}
        {...reading}
        messages={messages}
        shared={shared}
        jumpRequest={props.jumpRequest}
        onDropFiles={
          allowAttachments && bar === null && !isSelecting
            ? (files) => addAttachments(conversationId, files, isAssistant)
            : undefined
        }
      >
        <PendingMessages {...{ conversationId, messages, userId }} />
        {isAssistant && (
          <AssistantTail {...{ conversationId, messages, userId, isPractitionerAssistant }} />
        )}
      </MessageList>
      {facts.isGroupLike && !embedded && (
        <ConversationActivity conversationId={conversationId} participants={participants} />
      )}
      <div ref={keepClear} className="flex flex-none flex-col">
        <div ref={setChatPlace} />
        {search && (
          <SearchJumpBar
            index={search.index}
            total={search.matches.length}
            isLoading={isReaching}
            onRetry={hasFailed ? () => step(0) : undefined}
            onOlder={() => step(1)}
            onNewer={() => step(-1)}
            onClose={close}
          />
        )}
        {isAssistant && (
          <AssistantBars
            {...{ conversationId, messages, userId, isPractitionerAssistant, hasAccepted }}
            isLoaded={!reading.isLoading && !reading.isError}
            onSend={(text, isForNow) => send({ text, isForNow })}
          />
        )}
        <ComposerArea
          {...props}
          allowAttachments={allowAttachments}
          facts={facts}
          bar={bar}
          consent={<FamilyConsent conversationId={conversationId} />}
          mentionMembers={shared.mentionMembers}
          onSend={send}
          onUnblock={block.unblock}
        />
      </div>
      <AfterPaint>
        <ChatSheets
          {...{ conversation, facts, title, userId, messages, sheets, forwarding, block }}
          mayComment={mayComment(bar)}
          onStartCall={props.onStartCall}
          senderRoles={props.senderRoles}
          roomModeration={props.roomModeration}
          roomSearchOpen={props.roomSearchOpen}
          onRoomSearchOpenChange={props.onRoomSearchOpenChange}
          onJumpToMatch={jumpToMatch}
        />
      </AfterPaint>
    </section>
  )
}

/** Every window begins with nothing selected, and what it shows counts as read. */
function useOpenedChat(conversationId: string): void {
  // Before the paint: what was left over from the last chat must not be seen in this one.
  useLayoutEffect(() => {
    useChatUiStore.getState().resetAll()
    return () => forgetUntouchedEdit(conversationId)
  }, [conversationId])

  useEffect(() => {
    setConversationUnread(queryClient, conversationId, 0)
  }, [conversationId])
}

/** The messages without those that this deployment does not show. */
function useListedMessages(messages: readonly ChatMessage[]): readonly ChatMessage[] {
  return useMemo(() => {
    const familyMembers = featureFlags.familyMembers()
    if (familyMembers) return messages
    return messages.filter(({ type }) => !isHiddenFamilyMessage(type, familyMembers))
  }, [messages])
}

/** What a conversation is called on the screen of the person who looks at it. */
function useConversationTitle({ title }: Conversation, facts: ConversationFacts): string {
  const { t } = useTranslation('chat')
  const { t: common } = useTranslation()
  if (facts.isAssistant) return common('brand.name')
  if (facts.isDirect) return facts.peerName ?? t('window.fallbackChat')
  return title || t('window.fallbackGroup')
}

/** Whether the time of care has ended. A refused message may tell so before the conversation does. */
function useIsCareOver({ kind, closedAt, conversationId }: Conversation): boolean {
  const wasRefused = useOutboxStore((state) =>
    outboxEntriesOf(conversationId)(state).some(
      ({ status, failureCode }) => status === 'failed' && failureCode === 'CARE_GROUP_CLOSED',
    ),
  )
  return kind === 'care_group' && (Boolean(closedAt) || wasRefused)
}
