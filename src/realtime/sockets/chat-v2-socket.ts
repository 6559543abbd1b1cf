import { createConnectionState } from './connection-state.ts'
import { createListeners } from './listeners.ts'
import type { SocketLike } from './socket-like.ts'
import { createSocketLink } from './socket-link.ts'
import type { SocketPage } from './socket-page.ts'

const OUTBOX_CAPACITY = 100
const OUTBOX_MAX_AGE_MS = 30_000

export type ChatV2SocketState = 'disconnected' | 'connecting' | 'connected'

interface QueuedEmit {
  event: string
  /** An acknowledgement callback included. */
  args: unknown[]
  queuedAt: number
}

const buildAuth = (token: string) => ({ token })

/**
 * The signed-in person's connection to the chat service. Handlers stay across new connections;
 * an explicit `disconnect` forgets them, with all that was to be sent.
 */
export function createChatV2Socket(page: SocketPage, address: string) {
  const { clock, log } = page
  const state = createConnectionState<ChatV2SocketState>('disconnected')
  const handlers = createListeners()
  let outbox: QueuedEmit[] = []
  /** After a sign-out nothing may wait for the connection of whoever signs in next. */
  let takesEmits = true

  const link = createSocketLink(
    page,
    { firstDelayMs: 1000, returnsAfterServerClose: true },
    {
      opened: handlers.attachTo,
      connected(socket) {
        state.set('connected')
        log.connection('chat', 'chat-v2 socket connected', socket.id)
        flush(socket)
      },
      disconnected(reason) {
        state.set('disconnected')
        log.connection('chat', `chat-v2 socket disconnected: ${reason}`)
      },
      failed: ({ message }) => log.error('chat', `chat-v2 socket connection error: ${message}`),
    },
  )

  function flush(socket: SocketLike): void {
    if (outbox.length === 0) return
    const queued = outbox
    outbox = []
    const fresh = queued.filter(({ queuedAt }) => clock.now() - queuedAt <= OUTBOX_MAX_AGE_MS)
    for (const { event, args } of fresh) socket.emit(event, ...args)
    const expired = queued.length - fresh.length
    log.connection('chat', `chat-v2 outbox flushed: ${fresh.length} sent, ${expired} expired`)
  }

  function queue(event: string, args: unknown[]): void {
    if (outbox.length >= OUTBOX_CAPACITY) {
      const dropped = outbox.shift()?.event || 'emit'
      log.error(
        'chat',
        `chat-v2 outbox full (${OUTBOX_CAPACITY}); dropped the oldest queued ${dropped}`,
      )
    }
    outbox.push({ event, args, queuedAt: clock.now() })
    const data = { queued: outbox.length }
    log.connection('chat', `chat-v2 emit queued while disconnected: ${event}`, data)
  }

  page.onSignal((signal) => {
    if (signal === 'offline') {
      // The connection may be dead and not know it yet: it would swallow what people write.
      if (link.isConnected()) link.restart()
      return
    }
    link.restartIfSilent()
    if (!link.isOpen() || link.isConnected()) return
    if (signal === 'online') {
      log.connection('chat', 'chat-v2 reconnect nudged by window online')
      link.hurry()
    } else link.hurrySoon()
  })

  function teardownSocket(): void {
    if (!link.isOpen()) return
    link.close()
    state.set('disconnected')
  }

  return {
    buildAuth,
    connect(token: string): void {
      teardownSocket()
      takesEmits = true
      log.connection('chat', `Connecting chat-v2 socket → ${address}`)
      state.set('connecting')
      link.open({ address, auth: buildAuth(token) })
    },
    disconnect(): void {
      const discarded = outbox.length
      outbox = []
      takesEmits = false
      handlers.clear()
      if (discarded > 0) {
        const summary = `chat-v2 outbox discarded on explicit disconnect (${discarded} queued)`
        log.connection('chat', summary)
      }
      if (link.isOpen()) log.connection('chat', 'Disconnecting chat-v2 socket (explicit)')
      teardownSocket()
    },
    /** Closes the connection, and keeps handlers and queue for the next. */
    teardownSocket,
    /** The next handshake presents the new token; a live connection goes on. */
    updateAuthToken: link.updateToken,
    /** None before the first connection, nor after a disconnect. */
    getSocket: link.getSocket,
    isConnected: link.isConnected,
    getState: state.get,
    onStateChange: (listener: (state: ChatV2SocketState) => void) => state.onChange(listener),
    /**
     * False when there is no socket yet: then the event waits for one, for 30 s at most. A socket
     * without a connection keeps it until it is back.
     */
    emit(event: string, ...args: unknown[]): boolean {
      const socket = link.getSocket()
      if (socket) socket.emit(event, ...args)
      else if (takesEmits) queue(event, args)
      return socket !== null
    },
    on: handlers.on,
    /** Removes a handler, or without one all handlers of the event. */
    off: handlers.off,
    pendingEmitCount: () => outbox.length,
  }
}

export type ChatV2Socket = ReturnType<typeof createChatV2Socket>
