/*
 * Sends and hears activity events over the chat socket under one event name. What arrives passes
 * through `readActivityEvent` first, so a listener gets an event with a known kind, or is not
 * called at all.
 */
import { chatV2Socket } from '../sockets/page-sockets.ts'
import type { SocketListener } from '../sockets/socket-like.ts'
import { type ActivityEvent, type ActivityKind, readActivityEvent } from './activity.ts'

const EVENT = 'chat:activity'

interface ActivitySocket {
  isConnected(): boolean
  emit(event: string, ...args: unknown[]): boolean
  on(event: string, listener: SocketListener): void
  off(event: string, listener: SocketListener): void
}

export function createActivityChannel(socket: ActivitySocket) {
  return {
    /** Drops an activity while there is no connection: later it would no longer be true. */
    emit(conversationId: string, kind: ActivityKind, state: ActivityEvent['state']): void {
      // Carries no `userId`, though an arriving event is ignored without one.
      if (socket.isConnected()) socket.emit(EVENT, { conversationId, kind, state })
    },
    on(listener: (event: ActivityEvent) => void): () => void {
      // Kept in a constant because `off` must get the same function as `on`.
      const hear = (payload: unknown) => {
        const event = readActivityEvent(payload)
        if (event) listener(event)
      }
      socket.on(EVENT, hear)
      return () => socket.off(EVENT, hear)
    },
  }
}

export const activityChannel = createActivityChannel(chatV2Socket)
