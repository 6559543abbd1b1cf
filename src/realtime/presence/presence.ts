import type { HttpClient } from '#core/http/http-client.ts'
import { isPathSegment, pathSegment } from '#lib/path-segment.ts'
import type { NotificationsSocket } from '../sockets/notifications-socket.ts'

export interface Presence {
  /** Null while nobody knows. */
  online: boolean | null
  /** Null while it is unknown or hidden. */
  lastSeenAt: string | null
}

export const UNKNOWN_PRESENCE: Presence = { online: null, lastSeenAt: null }

interface PresenceNews {
  userId?: string
  ok?: boolean
  online?: boolean
  lastSeenAt?: string | null
}

interface PresencePage {
  http: Pick<HttpClient, 'get'>
  socket: Pick<NotificationsSocket, 'emitWithAck' | 'onEvent'>
  apiBase: string
}

/**
 * Tells whether a person is there, at once and with every change, until the returned function is
 * called. Each screen that shows it subscribes for itself; failures tell nothing.
 */
export function createPresence({ http, socket, apiBase }: PresencePage) {
  return function followPresence(userId: string, tell: (presence: Presence) => void): () => void {
    let isFollowed = true

    function hear(news: PresenceNews | null): void {
      if (!isFollowed || typeof news?.online !== 'boolean') return
      tell({ online: news.online, lastSeenAt: news.lastSeenAt ?? null })
    }

    async function subscribe(): Promise<void> {
      const answer = await socket.emitWithAck<PresenceNews>('presence:subscribe', { userId })
      if (answer?.ok === true) hear(answer)
    }

    const stops = [
      socket.onEvent('presence:update', (news: PresenceNews) => {
        if (news.userId === userId) hear(news)
      }),
      // A new connection knows nothing of what the last one had subscribed to.
      socket.onEvent('connect', () => void subscribe()),
    ]
    if (isPathSegment(userId)) {
      http.get<PresenceNews>(`${apiBase}/chat-v2/presence/${pathSegment(userId)}`).then(
        ({ data }) => hear(data),
        () => undefined,
      )
    }
    void subscribe()

    return () => {
      isFollowed = false
      for (const stop of stops) stop()
      void socket.emitWithAck('presence:unsubscribe', { userId })
    }
  }
}
