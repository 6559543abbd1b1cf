import { replaceEqualDeep } from '@tanstack/react-query'
import { useCallback, useState } from 'react'
import { usePrivacyPrefs } from '#core/account/use-privacy-prefs.ts'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import { useIsNarrowScreen } from '#ui/screen/use-is-narrow-screen.ts'
import { useCommentsModal, useMediaPreviewModal } from '#ui/url-modal.ts'
import { changeUnsent } from '../../composer/unsent-messages.ts'
import type { ChatWindowProps } from '../chat-window-props.ts'
import type { ConversationFacts } from '../conversation-facts.ts'
import type { SharedRowProps } from './MessageRow.tsx'

const { enterSelection, toggleSelected, setMobileActionsMessageId } = useChatUiStore.getState()

function toggleMobileActions(messageId: string): void {
  const isOpen = useChatUiStore.getState().mobileActionsMessageId === messageId
  setMobileActionsMessageId(isOpen ? null : messageId)
}

interface OfWindow {
  canWrite: boolean
  openInfo: (messageId: string) => void
  openProfile: (userId: string) => void
}

/** The earlier value, as far as nothing in it has changed. */
function useUnchanged<Value>(value: Value): Value {
  const [kept, setKept] = useState(value)
  const next = replaceEqualDeep(kept, value)
  if (next !== kept) setKept(next)
  return next
}

/** What all messages are drawn with. It stays the same as long as nothing changes for them. */
export function useSharedRowProps(
  props: ChatWindowProps,
  facts: ConversationFacts,
  userId: string | null,
  { canWrite, openInfo, openProfile }: OfWindow,
): SharedRowProps {
  const { conversation, seenReceipts = true, quickReactionsOnly = false } = props
  const { memberProfile = true, senderRoles, roomModeration } = props
  const hasProfiles =
    (conversation.type === 'group' && memberProfile) || senderRoles || roomModeration
  const { conversationId, type, participants, careGroup, left } = conversation
  const { isAssistant } = facts
  const { openMedia } = useMediaPreviewModal()
  const { openComments } = useCommentsModal()
  const openCommentsOf = useCallback(
    (messageId: string) => openComments(messageId, conversationId),
    [openComments, conversationId],
  )
  const selectFirst = useCallback(
    (messageId: string) => {
      changeUnsent(conversationId, { replyingTo: null, editing: null })
      enterSelection(messageId)
    },
    [conversationId],
  )
  return useUnchanged({
    conversationId,
    conversationType: type,
    participants,
    currentUserId: userId,
    careGroup: facts.isCareGroup ? careGroup : null,
    isBotConversation: isAssistant,
    copyOnly: isAssistant || Boolean(left),
    canWrite,
    quickReactionsOnly,
    senderRoles,
    roomModeration,
    mentionChips: Boolean(senderRoles),
    mentionMembers: participants.map((person) => ({
      userId: person.userId,
      name: person.name,
      role: senderRoles?.get(person.userId) ?? null,
    })),
    seenTicksAllowed: seenReceipts && !isAssistant,
    mySeenOff: usePrivacyPrefs().data?.seenVisible === false,
    enableMobileActions: useIsNarrowScreen(),
    onEnterSelection: isAssistant ? undefined : selectFirst,
    onToggleSelect: toggleSelected,
    onMobileMessageTap: toggleMobileActions,
    onOpenMedia: openMedia,
    onOpenInfo: openInfo,
    onOpenSenderProfile: hasProfiles ? openProfile : undefined,
    onOpenComments: facts.isDirect ? undefined : openCommentsOf,
  })
}
