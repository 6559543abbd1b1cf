import { conversationAddress, creationAddress } from './addresses.ts'
import { createRoomOverOwnSocket, type NewRoom, type RoomCreated } from './room-creation.ts'
import type { SocketLike, SocketListener } from './socket-like.ts'
import { SILENCE_MS } from './socket-link.ts'
import type { SocketPage } from './socket-page.ts'
import { NotConnectedError, waitForEvent } from './wait-for-event.ts'
import { createWatchedLink } from './watched-link.ts'

const CREATION_TIMEOUT_MS = 8000

export interface ConversationSocketAuth {
  token: string
  /** "direct", "group", "room" or "room_event". */
  chatType: string
  /** The signed-in person included. */
  participants: string[]
  conversationId: string
}

interface Servers {
  apiBaseUrl: string
  isSecurePage: boolean
}

/**
 * The connection that is bound to one conversation or room at a time. Its listeners go with each
 * socket: whoever needs one adds it again when the state becomes "connected".
 */
export function createConversationSocket(page: SocketPage, { apiBaseUrl, isSecurePage }: Servers) {
  const { clock, log } = page
  let serverUrl = apiBaseUrl
  let creationUrl = apiBaseUrl
  let lastAuth: ConversationSocketAuth | null = null
  let staleTimer: unknown = null

  const link = createWatchedLink(
    page,
    {
      source: 'chat',
      firstDelayMs: 1000,
      // Whoever was sent away from a room does not force the way back in.
      returnsAfterServerClose: false,
      onlineEntry: 'Network online detected — triggering reconnect',
      visibleEntry: 'Tab refocused — socket disconnected, reconnecting',
    },
    {
      opened: (socket) => socket.io.on('ping', watchForSilence),
      connected: watchForSilence,
      disconnected: stopWatching,
      becameVisible: watchForSilence,
    },
  )

  function stopWatching(): void {
    clock.clearTimeout(staleTimer)
  }

  /** A connection can be dead without anybody closing it. */
  function watchForSilence(): void {
    stopWatching()
    if (!link.hasConnection()) return
    staleTimer = clock.setTimeout(() => {
      log.reconnect('chat', 'Connection appears stale — forcing reconnect')
      link.restart()
    }, SILENCE_MS)
  }

  function connect(auth: ConversationSocketAuth): void {
    lastAuth = auth
    const { conversationId, chatType, participants } = auth
    const summary = { conversationId, chatType, participants: participants.length }
    log.connection('chat', 'Connecting to conversation', summary)
    link.open({ address: serverUrl, auth: { ...auth }, query: { chatType, conversationId } })
  }

  function disconnect(): void {
    lastAuth = null
    link.close()
  }

  /** Takes effect with the next connection. */
  function setServerUrl(url: string): void {
    serverUrl = conversationAddress(url, apiBaseUrl, isSecurePage)
    creationUrl = creationAddress(url)
    if (serverUrl === url || !serverUrl.startsWith('https:')) return
    const what = url.startsWith('http:')
      ? 'Refusing insecure endpoint on HTTPS page'
      : 'Added HTTPS protocol'
    log.connection('chat', `${what}: ${url} → ${serverUrl}`)
  }

  /** Sends while connected, and drops the event otherwise. */
  function emit(event: string, ...args: unknown[]): void {
    const socket = link.getSocket()
    if (!socket?.connected) {
      log.error('chat', `Cannot emit ${event} — socket not connected`)
      return
    }
    log.outbound('chat', event, `Emitting ${event}`, args[0])
    socket.emit(event, ...args)
  }

  function waitForSocketEvent<Payload = unknown>(
    event: string,
    timeoutMs: number,
    errorEvent?: string,
  ): Promise<Payload> {
    const socket = link.getSocket()
    if (!socket?.connected) return Promise.reject(new NotConnectedError())
    return waitForEvent(clock, socket, { event, timeoutMs, errorEvent })
  }

  return {
    connect,
    disconnect,
    /** Follows a room to the server that owns it; false when there is nothing to take along. */
    reconnectToEndpoint(url: string): boolean {
      if (!lastAuth) return false
      log.connection('chat', `Following room-ownership redirect → ${url}`)
      setServerUrl(url)
      connect(lastAuth)
      return true
    },
    setServerUrl,
    /** Tries to come back now, without waiting for the next retry. */
    hurry: link.hurry,
    /** Replaces a connection that seems dead, without waiting for its heartbeat to be missed. */
    restart: link.restart,
    getState: link.getState,
    getReconnectAttempt: link.getReconnectAttempt,
    isConnected: link.isConnected,
    getSilence: link.getSilence,
    onStateChange: link.onStateChange,
    getSocket: link.getSocket,
    /** The next handshake presents the new token, also that of a redirect. */
    updateAuthToken(token: string): void {
      if (lastAuth) lastAuth = { ...lastAuth, token }
      link.updateToken(token)
    },
    on: (event: string, handler: SocketListener) => void link.getSocket()?.on(event, handler),
    off: (event: string, handler: SocketListener) => void link.getSocket()?.off(event, handler),
    emit,
    waitForSocketEvent,
    createRoom(payload: NewRoom): Promise<RoomCreated> {
      if (!link.hasConnection()) return createRoomOverOwnSocket(page, creationUrl, payload)
      const created = waitForSocketEvent<RoomCreated>('chat:room-created', CREATION_TIMEOUT_MS)
      emit('chat:create-room', payload)
      return created
    },
    /** Records all that the server says on a socket, for whoever looks for a fault. */
    async attachDevEventCapture(socket: SocketLike): Promise<void> {
      const { capturedEvents } = await import('./event-catalogue.ts')
      for (const event of capturedEvents()) {
        socket.on(event, (payload) => log.inbound('chat', event, `Received ${event}`, payload))
      }
    },
    destroy(): void {
      lastAuth = null
      link.destroy()
      log.lifecycle('chat', 'Manager destroyed')
    },
  }
}

export type ConversationSocket = ReturnType<typeof createConversationSocket>
