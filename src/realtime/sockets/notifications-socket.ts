import { notificationsAddress } from './addresses.ts'
import { createListeners } from './listeners.ts'
import type { SocketPage } from './socket-page.ts'
import { createWatchedLink } from './watched-link.ts'

const ACK_TIMEOUT_MS = 6000

export interface NotificationMessagePayload {
  messageId?: string
  conversationId?: string
  conversationType?: string
  senderId?: string
  senderName?: string
  messageText?: string
}

// biome-ignore lint/suspicious/noExplicitAny: each event has its own payload, known to its listener
type EventListener = (payload: any) => void

/**
 * The connection that stays open while somebody is signed in: notices of messages, calls, presence,
 * rooms and events. Listeners stay until they are removed, through every new connection.
 */
export function createNotificationsSocket(page: SocketPage, apiBaseUrl: string) {
  const { clock, log } = page
  const listeners = createListeners()
  let serverUrl = apiBaseUrl

  const link = createWatchedLink(
    page,
    {
      source: 'notification',
      firstDelayMs: 2000,
      returnsAfterServerClose: true,
      onlineEntry: 'Network online — triggering reconnect',
      visibleEntry: 'Tab refocused — reconnecting',
    },
    {
      opened(socket) {
        socket.on('notification:connected', (payload) =>
          log.inbound(
            'notification',
            'notification:connected',
            'Notification room joined',
            payload,
          ),
        )
        socket.on('notification:message', (payload) =>
          log.inbound('notification', 'notification:message', 'Notification received', payload),
        )
        listeners.attachTo(socket)
      },
    },
  )

  function onEvent(event: string, listener: EventListener): () => void {
    listeners.on(event, listener)
    return () => listeners.off(event, listener)
  }

  return {
    connect(token: string): void {
      log.connection('notification', 'Connecting to /notifications namespace')
      link.open({ address: `${serverUrl}/notifications`, auth: { token } })
    },
    disconnect: link.close,
    destroy(): void {
      link.destroy()
      listeners.clear()
      log.lifecycle('notification', 'Connection manager destroyed')
    },
    getState: link.getState,
    isConnected: link.isConnected,
    /**
     * Whether what is sent at this moment arrives. A device that slept may still show a connection that
     * is dead: such a one does not count, and is replaced.
     */
    hearsNow(): boolean {
      link.restartIfSilent()
      return link.isConnected()
    },
    onStateChange: link.onStateChange,
    onMessage: (listener: (message: NotificationMessagePayload) => void) =>
      onEvent('notification:message', listener),
    /** "connect" comes with every connection, once the state is "connected". */
    onEvent,
    /** The answer; null when there is no connection, or no answer in time. Never fails. */
    emitWithAck<Answer = unknown>(
      event: string,
      payload: unknown,
      timeoutMs = ACK_TIMEOUT_MS,
    ): Promise<Answer | null> {
      const socket = link.getSocket()
      if (!socket?.connected) return Promise.resolve(null)
      return new Promise((resolve) => {
        const timer = clock.setTimeout(() => resolve(null), timeoutMs)
        socket.emit(event, payload, (answer?: Answer) => {
          clock.clearTimeout(timer)
          resolve(answer ?? null)
        })
      })
    },
    updateAuthToken: link.updateToken,
    /** Takes effect with the next connection. */
    setServerUrl(url: string): void {
      serverUrl = notificationsAddress(url)
    },
  }
}

export type NotificationsSocket = ReturnType<typeof createNotificationsSocket>
