import { createConnectionState } from './connection-state.ts'
import type { SocketLike } from './socket-like.ts'
import { createSocketLink, type Handshake } from './socket-link.ts'
import type { SocketLogSource } from './socket-log.ts'
import type { SocketPage } from './socket-page.ts'

export type ConnectionState = 'disconnected' | 'connecting' | 'connected' | 'reconnecting'

interface WatchOptions {
  source: SocketLogSource
  firstDelayMs: number
  returnsAfterServerClose: boolean
  /** What the log says when the page gives a reason to connect at once. */
  onlineEntry: string
  visibleEntry: string
}

interface WatchEvents {
  opened?(socket: SocketLike): void
  connected?(): void
  disconnected?(): void
  becameVisible?(): void
}

/** The reasons of a connection that was closed on purpose; after any other it is on its way back. */
const CLOSED = ['io server disconnect', 'io client disconnect']

/** A link whose state others follow: they also hear that it is coming back, and that the page is offline. */
export function createWatchedLink(
  page: SocketPage,
  options: WatchOptions,
  events: WatchEvents = {},
) {
  const { log } = page
  const { source } = options
  let reconnectAttempt = 0

  const state = createConnectionState<ConnectionState>('disconnected', (before, next, detail) =>
    log.lifecycle(source, `State: ${before} → ${next}`, detail),
  )

  const link = createSocketLink(page, options, {
    opened: events.opened,
    connected(socket, attempts) {
      reconnectAttempt = 0
      events.connected?.()
      state.set('connected', attempts > 0 ? { attempt: attempts } : undefined)
      log.connection(source, 'Connected', socket.id)
      if (attempts > 0) log.reconnect(source, `Reconnected after ${attempts} attempt(s)`)
    },
    disconnected(reason) {
      events.disconnected?.()
      state.set(CLOSED.includes(reason) ? 'disconnected' : 'reconnecting', { reason })
      log.connection(source, `Disconnected: ${reason}`)
    },
    failed: (error) => log.error(source, `Connection error: ${error.message}`, error),
    retrying(attempt) {
      reconnectAttempt = attempt
      state.set('reconnecting', { attempt })
      log.reconnect(source, `Reconnect attempt ${attempt}`)
    },
  })

  const unwatchPage = page.onSignal((signal) => {
    if (signal !== 'offline') link.restartIfSilent()
    if (signal === 'online') {
      log.reconnect(source, options.onlineEntry)
      // A short gap may leave the connection as it was.
      if (link.isConnected()) state.set('connected')
      else link.hurry()
    }
    if (signal === 'offline') {
      log.reconnect(source, 'Network offline detected')
      if (link.isOpen()) state.set('reconnecting', { reason: 'network_offline' })
    }
    if (signal === 'visible') {
      if (link.isOpen() && !link.isConnected()) {
        log.reconnect(source, options.visibleEntry)
        link.hurrySoon()
      }
      events.becameVisible?.()
    }
  })

  function closeSocket(): void {
    if (!link.isOpen()) return
    log.connection(source, 'Disconnecting (explicit)')
    events.disconnected?.()
    link.close()
  }

  function close(): void {
    closeSocket()
    state.set('disconnected', { reason: 'explicit' })
  }

  return {
    open(handshake: Handshake): void {
      closeSocket()
      reconnectAttempt = 0
      state.set('connecting')
      link.open(handshake)
    },
    close,
    destroy(): void {
      close()
      unwatchPage()
      state.forgetListeners()
    },
    getSocket: link.getSocket,
    /** Whether a socket is connected at this moment, whatever state is shown. */
    hasConnection: link.isConnected,
    getSilence: link.getSilence,
    restart: link.restart,
    restartIfSilent: link.restartIfSilent,
    hurry: link.hurry,
    updateToken: link.updateToken,
    getState: state.get,
    isConnected: () => state.get() === 'connected',
    getReconnectAttempt: () => reconnectAttempt,
    onStateChange: state.onChange,
  }
}
