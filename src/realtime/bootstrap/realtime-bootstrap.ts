/*
 * Ties the sockets, notices, previews and language sync to the page's stores, and offers the two
 * hooks that set them going. The previews, the notices and the session are built once, when the
 * module loads, and so outlive any component. The token runs from the auth store through
 * followSession into the session, which is also given the notices; these ask the page through the
 * callbacks wired here and end in a toast.
 */
import i18next from 'i18next'
import { createElement, useEffect } from 'react'
import { AssistantProfileApi } from '#core/account/assistant-profile.ts'
import { incrementConversationUnread } from '#core/cache/conversation-lists.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { featureFlags } from '#core/config/feature-flags.ts'
import { currentLanguage, setLanguage, storedLanguage } from '#core/language/language.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { isInSight } from '#core/lock/in-sight.ts'
import { shellNavigate } from '#core/navigation/shell-navigation.ts'
import { refreshIfGranted } from '#core/notifications/use-web-push.ts'
import { systemClock } from '#core/page/clock.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { isFamilyToken, useAuthStore } from '#core/session/page-session.ts'
import { Dialled } from '#ui/text/Dialled.tsx'
import { toast } from '#ui/toast.ts'
import { useActivityStore } from '../chat/activity.ts'
import { activityChannel } from '../chat/activity-channel.ts'
import { readMuteState } from '../chat/mute-state.ts'
import { isMuted, notifyLevel } from '../chat/notify-level.ts'
import { isConversationOpen } from '../chat/open-conversations.ts'
import { conversationSettingsApi } from '../conversations/conversations-client.ts'
import { keepListsCurrent } from '../conversations/keep-lists-current.ts'
import { createNoticedPreviews } from '../conversations/noticed-previews.ts'
import { serviceClock } from '../messages/page-messages.ts'
import { ChatV2Api, onChatV2Event } from '../operations/chat-v2-api.ts'
import {
  chatV2Socket,
  conversationSocket,
  notificationsSocket,
  useChatConnectionStore,
} from '../sockets/page-sockets.ts'
import { socketLogger } from '../sockets/socket-log.ts'
import { syncAssistantLanguage } from './assistant-language.ts'
import { createForegroundNotices } from './foreground-notices.ts'
import { hasPageFor, inItsHome } from './open-notice.ts'
import { createRealtimeSession } from './realtime-session.ts'

/**
 * Read anew at each call, because the objects below are built once while the person signed in can
 * change.
 */
const selfId = () => useAuthStore.getState().userId

const previews = createNoticedPreviews({
  cache: queryClient,
  clock: systemClock,
  isVisible: isInSight,
})
onSignOut('stores', previews.forget)

const notices = createForegroundNotices({
  clock: systemClock,
  selfId,
  language: currentLanguage,
  // Translated when a notice is shown, not when the module loads, so a change of language reaches
  // the next notice.
  texts: () => ({
    newMessage: i18next.t('messageNotice.title'),
    newMessageInConversation: i18next.t('messageNotice.body'),
  }),
  familyMembersEnabled: featureFlags.familyMembers,
  isConversationOpen,
  isCallHere(conversationId) {
    const { incoming, activeSession } = useCallStore.getState()
    // Covers both a call that is still coming in and one that is going on; without either, both
    // entries are undefined and match no conversation id.
    return [incoming, activeSession?.call].some((call) => call?.conversationId === conversationId)
  },
  markDelivered: (conversationId) => ChatV2Api.markDelivered(conversationId),
  incrementUnread: (conversationId) =>
    void incrementConversationUnread(queryClient, conversationId),
  showPreview: previews.show,
  async mayNotify(conversationId) {
    // Either of two things silences a conversation: a mute that holds at this moment, or a notify
    // level of 'muted'. The moment comes from serviceClock, not from the systemClock used
    // elsewhere here. A null mute state counts as not muted.
    const mute = await readMuteState(conversationId, queryClient, conversationSettingsApi.getMute)
    const isMutedThere = mute !== null && isMuted(mute, serviceClock.now())
    return !isMutedThere && notifyLevel(conversationId) !== 'muted'
  },
  hasPageFor,
  // The id makes a new toast take the place of the one that stood there, and without a path there
  // is no button. The home is worked out on the click, by the persona active then: '/chat/c'
  // becomes '/chat/c?apc=family' for an active practitioner who is also a guardian.
  show: ({ id, title, description, path }) =>
    toast(title, {
      id,
      description: createElement(Dialled, { text: description }),
      action: path
        ? { label: i18next.t('actions.open'), onClick: () => shellNavigate(inItsHome(path)) }
        : undefined,
    }),
  log: (summary, data) =>
    socketLogger.inbound('notification', 'notification:message', summary, data),
})

const realtimeSession = createRealtimeSession({
  chatV2Socket,
  notificationsSocket,
  conversationSocket,
  activityChannel,
  activity: useActivityStore.getState(),
  notices,
  keepListsCurrent: () =>
    keepListsCurrent({
      cache: queryClient,
      clock: systemClock,
      onChatEvent: onChatV2Event,
      onConnected: (listener) => notificationsSocket.onEvent('connect', listener),
      onNotice: notificationsSocket.onMessage,
      ownUserId: selfId,
    }),
  setNotificationConnected: useChatConnectionStore.getState().setNotificationConnected,
  log: socketLogger.lifecycle,
})

function followSession(): void {
  const { isAuthenticated, token } = useAuthStore.getState()
  // A token left in the store without isAuthenticated counts as signed out. This runs at every
  // change of the store, so the same token may be passed on many times.
  realtimeSession.follow(isAuthenticated ? token : null)
}

/** Keeps the sockets open while somebody is signed in, and tells of messages in other chats. */
export function useRealtimeBootstrap(): void {
  const token = useAuthStore((state) => (state.isAuthenticated ? state.token : null))
  // A new token may be of another persona, or the first that the service accepts.
  useEffect(() => {
    if (token) void refreshIfGranted()
  }, [token])
  useEffect(() => {
    // Subscribing reports only later changes, so a session that already exists has to be followed
    // by hand first. The returned function unsubscribes on unmount.
    followSession()
    return useAuthStore.subscribe(followSession)
  }, [])
}

/**
 * Kept outside the hook so that it survives unmounting and signing out. It turns true only on
 * agreement: if all five attempts fail, a later run of the effect starts afresh.
 */
let isLanguageAgreed = false

/** Runs once in the life of the page: whoever changes the language later also tells the assistant. */
export function useAssistantLanguageSync(): void {
  // Reduced to a boolean so that a renewed family token does not restart the sync and its count of
  // attempts; only a change between family and not family does.
  const isFamily = useAuthStore(({ token }) => token !== null && isFamilyToken(token))
  useEffect(() => {
    if (!isFamily || isLanguageAgreed) return undefined
    const sides = {
      clock: systemClock,
      storedLanguage,
      currentLanguage,
      setLanguage,
      getPreferences: AssistantProfileApi.getPreferences,
      setPreferences: AssistantProfileApi.setPreferences,
    }
    // The stop function serves as the effect's cleanup: signing out during the 20 second wait
    // cancels the next attempt.
    return syncAssistantLanguage(sides, () => {
      isLanguageAgreed = true
    })
  }, [isFamily])
}
