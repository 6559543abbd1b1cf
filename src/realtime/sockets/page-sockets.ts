/*
 * Creates the sockets of the page once, when the module loads, and ties them to the browser, the
 * session and React. They share one SocketPage, which supplies clock, signals, session and log.
 * The connection store is built last, because it needs the conversation socket and the service. On
 * sign-out the connections are closed and fields of the store reset.
 */
import { useSyncExternalStore } from 'react'
import { apiBaseUrl, chatV2SocketUrl } from '#core/config/runtime-config.ts'
import { apiClient } from '#core/http/api-client.ts'
import { systemClock } from '#core/page/clock.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { session } from '#core/session/page-session.ts'
import { createChatConnectionStore } from './chat-connection-store.ts'
import { createChatV2Socket } from './chat-v2-socket.ts'
import { createConversationService } from './conversation-service.ts'
import { createConversationSocket } from './conversation-socket.ts'
import { createNotificationsSocket } from './notifications-socket.ts'
import { socketLogger } from './socket-log.ts'
import type { PageSignal, SocketPage } from './socket-page.ts'

function onSignal(listener: (signal: PageSignal) => void): () => void {
  // One controller removes all three listeners with a single abort(). The optional calls let this
  // run where there is no window or document.
  const events = new AbortController()
  const { signal } = events
  globalThis.addEventListener?.('online', () => listener('online'), { signal })
  globalThis.addEventListener?.('offline', () => listener('offline'), { signal })
  globalThis.document?.addEventListener(
    'visibilitychange',
    () => {
      if (document.visibilityState === 'visible') listener('visible')
    },
    { signal },
  )
  return () => events.abort()
}

/**
 * The spread copies the members of session once, at load; currentUserId reads the store at each
 * call and so follows a change of user.
 */
const thisPage: SocketPage = {
  clock: systemClock,
  random: Math.random,
  // Not part of the first load.
  loadSocketClient: async () => (await import('socket.io-client')).io,
  onSignal,
  session: { ...session, currentUserId: () => session.useAuthStore.getState().userId },
  log: socketLogger,
}

export const chatV2Socket = createChatV2Socket(thisPage, chatV2SocketUrl)
export const notificationsSocket = createNotificationsSocket(thisPage, apiBaseUrl)
export const conversationSocket = createConversationSocket(thisPage, {
  apiBaseUrl,
  isSecurePage: globalThis.location?.protocol === 'https:',
})
export const ConversationService = createConversationService(apiClient, apiBaseUrl)

/**
 * Which conversation the conversation socket is bound to: screens ask here, never the socket. The owner's
 * id is for those that let go of it by hand. @public
 */
export const { useChatConnectionStore, getConversationOwnerId } = createChatConnectionStore(
  thisPage,
  conversationSocket,
  ConversationService,
  apiBaseUrl,
)

onSignOut('sockets', () => {
  useChatConnectionStore.getState().disconnect()
  notificationsSocket.disconnect()
  chatV2Socket.disconnect()
})
onSignOut('stores', () => {
  // Replaces just these two fields; the new Set keeps blocked conversations from carrying over to
  // the next sign-in.
  useChatConnectionStore.setState({ notificationConnected: false, blockedConversations: new Set() })
})

/**
 * React needs onStateChange to return the function that unsubscribes.
 */
export const useChatV2SocketState = () =>
  useSyncExternalStore(chatV2Socket.onStateChange, chatV2Socket.getState)

export const useChatV2Connected = () => useChatV2SocketState() === 'connected'
