/*
 * Turns changes of one access token into opening, renewing and closing the live sockets, and
 * passes what they report to the stores it is given. `follow` compares each token with the last:
 * from null to a token it starts, from a token to null it ends, and from one token to another it
 * hands the new one on without reconnecting by itself. Between start and end, events flow from the
 * sockets to the activities, the notices and the connection flag.
 */
import type { ActivityEvent } from '../chat/activity.ts'
import type { NotificationMessagePayload } from '../sockets/notifications-socket.ts'

interface KeptSocket {
  connect(token: string): void
  disconnect(): void
  updateAuthToken(token: string): void
  onStateChange(listener: (state: string) => void): () => void
}

/** What a session brings to life. */
export interface RealtimeParts {
  chatV2Socket: KeptSocket
  notificationsSocket: KeptSocket & {
    onMessage(listener: (message: NotificationMessagePayload) => void): () => void
  }
  /**
   * Only given new tokens here; this session neither opens nor closes it.
   */
  conversationSocket: Pick<KeptSocket, 'updateAuthToken'>
  activityChannel: { on(listener: (event: ActivityEvent) => void): () => void }
  activity: { apply(event: ActivityEvent): void; clearAll(): void }
  notices: { hear(message: NotificationMessagePayload): void; forget(): void }
  /** Returns how to stop. */
  keepListsCurrent(): () => void
  setNotificationConnected(isConnected: boolean): void
  log(source: 'chat' | 'system', summary: string): void
}

/**
 * Keeps the sockets of the signed-in person open. `follow` takes the access token, or null for a
 * session that has ended.
 */
export function createRealtimeSession(parts: RealtimeParts) {
  const { chatV2Socket, notificationsSocket, conversationSocket, activity, notices, log } = parts
  let token: string | null = null
  let stopListening: (() => void)[] = []

  function start(first: string): void {
    // Handlers come after the connection: a disconnect forgets those of the chat socket.
    chatV2Socket.connect(first)
    stopListening = [
      chatV2Socket.onStateChange((state) => {
        log('chat', `chat-v2 socket: ${state}`)
        // Runs on every reported state, connecting included: a "stop" sent during a gap would not
        // be heard.
        activity.clearAll()
      }),
      parts.activityChannel.on(activity.apply),
      notificationsSocket.onStateChange((state) =>
        parts.setNotificationConnected(state === 'connected'),
      ),
      notificationsSocket.onMessage(notices.hear),
      parts.keepListsCurrent(),
    ]
    // Connected last, so that its listeners already stand when it reports its first state.
    notificationsSocket.connect(first)
  }

  function end(): void {
    chatV2Socket.disconnect()
    notificationsSocket.disconnect()
    // Comes after both disconnects, so that a state reported while disconnecting still reaches its
    // listener.
    for (const stop of stopListening) stop()
    activity.clearAll()
    notices.forget()
    log('system', 'chat-v2 socket cleaned up')
    log('system', 'Notification socket cleaned up')
  }

  return {
    follow(next: string | null): void {
      const before = token
      // A repeated token, or null before the first sign-in, does nothing, so `end` runs only after
      // a `start`.
      if (next === before) return
      token = next
      if (next === null) end()
      else if (before === null) start(next)
      else {
        notificationsSocket.updateAuthToken(next)
        conversationSocket.updateAuthToken(next)
        chatV2Socket.updateAuthToken(next)
      }
    },
  }
}
