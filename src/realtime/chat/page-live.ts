import i18next from 'i18next'
import { useEffect } from 'react'
import { queryClient } from '#core/cache/query-client.ts'
import { isInSight, onSightChange } from '#core/lock/in-sight.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { announce } from '#ui/announcer/announce.ts'
import {
  conversationSettingsApi,
  conversationsRestApi,
} from '../conversations/conversations-client.ts'
import { deletedMessages, messageReads, serviceClock } from '../messages/page-messages.ts'
import { inView, onRest } from '../messages/reading-back.ts'
import { chatTexts } from '../operations/chat-texts.ts'
import { ChatV2Api } from '../operations/chat-v2-api.ts'
import { mentionsUser, settleStored } from '../outbox/page-outbox.ts'
import { useOutboxStore } from '../outbox/page-outbox-store.ts'
import { chatV2Socket, notificationsSocket } from '../sockets/page-sockets.ts'
import { useActivityStore } from './activity.ts'
import { playChatChime } from './chime.ts'
import { type LivePage, openLiveConversation } from './live-conversation.ts'
import { notifyLevels } from './notify-level.ts'
import { openConversation } from './open-conversations.ts'
import { useReceiptsStore } from './receipts.ts'

function listen(target: EventTarget, events: readonly string[], listener: () => void) {
  for (const event of events) target.addEventListener(event, listener)
  return () => {
    for (const event of events) target.removeEventListener(event, listener)
  }
}

const thisPage: LivePage = {
  cache: queryClient,
  clock: serviceClock,
  api: ChatV2Api,
  onSocketState: chatV2Socket.onStateChange,
  onNotice: notificationsSocket.onMessage,
  rest: conversationsRestApi,
  settings: conversationSettingsApi,
  reads: messageReads,
  inView,
  onRest,
  deleted: deletedMessages,
  outboxStore: useOutboxStore,
  outbox: { settleStored },
  receipts: useReceiptsStore,
  levels: notifyLevels,
  activity: useActivityStore.getState(),
  mentions: { mentionsUser },
  selfId: () => useAuthStore.getState().userId,
  isVisible: isInSight,
  onVisibility: onSightChange,
  onReturn: (listener) => listen(window, ['focus', 'online', 'pageshow'], listener),
  ring(senderName) {
    playChatChime()
    if (senderName) announce(chatTexts()('live.messageFrom', { name: senderName }))
  },
  attachmentText: () => i18next.t('messageNotice.attachment'),
}

/** Keeps the conversation of an open chat window current; nothing without an id. */
export function useLiveMessages(conversationId: string | null | undefined): void {
  useEffect(() => {
    if (!conversationId) return undefined
    const leaveScreen = openConversation(conversationId)
    let close: (() => void) | undefined
    // What the opening asks the service would delay the first sight of the messages that are there.
    const opening = setTimeout(() => {
      close = openLiveConversation(conversationId, thisPage)
    })
    return () => {
      clearTimeout(opening)
      close?.()
      leaveScreen()
    }
  }, [conversationId])
}
