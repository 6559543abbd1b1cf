import type { SocketLike, SocketListener } from './socket-like.ts'

interface Hearing {
  listeners: Set<SocketListener>
  /** The one function that the socket knows for this event. */
  dispatch: SocketListener
}

/** Listeners that outlive the socket they were added to. */
export function createListeners() {
  const events = new Map<string, Hearing>()
  let current: SocketLike | null = null

  function createHearing(event: string): Hearing {
    const listeners = new Set<SocketListener>()
    const dispatch: SocketListener = (...args) => {
      for (const listener of [...listeners]) {
        try {
          listener(...args)
        } catch (error) {
          console.error(`A listener of ${event} failed:`, error)
        }
      }
    }
    return { listeners, dispatch }
  }

  return {
    on(event: string, listener: SocketListener): void {
      let hearing = events.get(event)
      if (!hearing) {
        hearing = createHearing(event)
        events.set(event, hearing)
        current?.on(event, hearing.dispatch)
      }
      hearing.listeners.add(listener)
    },
    /** Removes a listener, or without one all listeners of the event. */
    off(event: string, listener?: SocketListener): void {
      const hearing = events.get(event)
      if (listener) hearing?.listeners.delete(listener)
      else hearing?.listeners.clear()
    },
    attachTo(socket: SocketLike): void {
      current = socket
      for (const [event, { dispatch }] of events) socket.on(event, dispatch)
    },
    clear(): void {
      for (const { listeners } of events.values()) listeners.clear()
      events.clear()
    },
  }
}
