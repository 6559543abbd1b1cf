import type { SocketLike } from './socket-like.ts'
import type { SocketPage } from './socket-page.ts'

const LONGEST_DELAY_MS = 30_000
/** Delays vary by this share in both directions. */
const JITTER = 0.3
const ATTEMPT_TIMEOUT_MS = 10_000
/** A page that has just become visible may not have its network back yet. */
const VISIBLE_DELAY_MS = 500
/** The server's heartbeat comes well within this time. */
export const SILENCE_MS = 45_000

interface LinkOptions {
  firstDelayMs: number
  /** Whether a connection that the server has closed comes back by itself. */
  returnsAfterServerClose: boolean
}

interface LinkEvents {
  /** A new socket that has not connected yet: the place to add listeners. */
  opened?(socket: SocketLike): void
  /** The number of attempts it took to come back; 0 for a connection at the first try. */
  connected(socket: SocketLike, attempts: number): void
  disconnected(reason: string): void
  failed(error: Error): void
  retrying?(attempt: number): void
}

export interface Handshake {
  address: string
  auth: { token: string } & Record<string, unknown>
  query?: Record<string, string>
}

/**
 * Keeps one connection alive from `open` to `close`: through lost networks, sleep, refused
 * handshakes and server restarts. The library's own reconnection stays off: it gives up after a
 * refusal and after a close by the server, and cannot be hurried while it waits.
 */
export function createSocketLink(page: SocketPage, options: LinkOptions, events: LinkEvents) {
  const { clock, session } = page

  let wanted: Handshake | null = null
  let socket: SocketLike | null = null
  /** Counts every `open` and `close`: whatever was started before the last one is void. */
  let epoch = 0
  let isTrying = false
  let attemptTimer: unknown = null
  let retryTimer: unknown = null
  let attempts = 0
  /** Each failure doubles the delay before the next attempt. */
  let failures = 0
  let connectedAt = 0
  let heardAt = 0
  let silenceMs = 0
  let triedToken: string | null = null
  /** The token is new since the last wait: its refusal is no reason for another refresh yet. */
  let isRenewed = false

  function stopTimers(): void {
    isTrying = false
    clock.clearTimeout(attemptTimer)
    clock.clearTimeout(retryTimer)
    retryTimer = null
  }

  function retryLater(): void {
    stopTimers()
    const doubled = Math.min(options.firstDelayMs * 2 ** failures++, LONGEST_DELAY_MS)
    const delay = doubled * (1 + JITTER * (2 * page.random() - 1))
    retryTimer = clock.setTimeout(retry, Math.min(delay, LONGEST_DELAY_MS))
  }

  function retry(): void {
    attempts++
    isRenewed = false
    const started = epoch
    events.retrying?.(attempts)
    if (started === epoch) void tryNow()
  }

  async function tryNow(): Promise<void> {
    if (!wanted || isTrying || socket?.connected) return
    stopTimers()
    isTrying = true
    const started = epoch
    if (!socket) {
      try {
        const openSocket = await page.loadSocketClient()
        if (started !== epoch) return
        socket = openSocket(wanted.address, {
          auth: wanted.auth,
          ...(wanted.query && { query: wanted.query }),
          transports: ['websocket'],
          forceNew: true,
          autoConnect: false,
          reconnection: false,
          timeout: ATTEMPT_TIMEOUT_MS,
        })
      } catch (error) {
        if (started === epoch) failed(error as Error)
        return
      }
      follow(socket)
    }
    triedToken = wanted.auth.token
    attemptTimer = clock.setTimeout(giveUpAttempt, ATTEMPT_TIMEOUT_MS)
    socket.connect()
  }

  /** A server can accept the transport and then never answer the handshake. */
  function giveUpAttempt(): void {
    socket?.disconnect()
    failed(new Error('timeout'))
  }

  function failed(error: Error): void {
    const started = epoch
    events.failed(error)
    if (started === epoch) retryLater()
  }

  function follow(opened: SocketLike): void {
    opened.on('connect', () => {
      stopTimers()
      isRenewed = false
      connectedAt = clock.now()
      silenceMs = Math.max(silenceMs, heardAt && connectedAt - heardAt)
      heardAt = connectedAt
      const needed = attempts
      attempts = 0
      events.connected(opened, needed)
      silenceMs = 0
    })
    opened.on('disconnect', (reason: string) => {
      // The transport can break before the handshake is answered.
      if (isTrying) {
        failed(new Error(reason))
        return
      }
      const started = epoch
      const byServer = reason === 'io server disconnect'
      // Who is thrown out again and again must not come back each second.
      if (!byServer || clock.now() - connectedAt > LONGEST_DELAY_MS) failures = 0
      events.disconnected(reason)
      if (started !== epoch || reason === 'io client disconnect') return
      if (!byServer || options.returnsAfterServerClose) retryLater()
    })
    opened.on('connect_error', (error: Error) => {
      const started = epoch
      const isRefused = !opened.active
      failed(error)
      if (isRefused && started === epoch) void renewToken()
    })
    opened.io.on('ping', () => {
      // Whoever wakes may first hear what has waited for them, and only then that the connection is over.
      silenceMs = clock.now() - heardAt
      heardAt = clock.now()
    })
    events.opened?.(opened)
  }

  /** Gets a new token after a refused handshake. Should that fail, the retry that is waiting covers it. */
  async function renewToken(): Promise<void> {
    const started = epoch
    let token = session.currentAccessToken()
    if (token === null || token === triedToken) {
      if (isRenewed) return
      isRenewed = true
      try {
        token = await session.refreshAccessToken()
      } catch {
        isRenewed = false
        return
      }
    }
    if (started !== epoch) return
    setToken(token)
    void tryNow()
  }

  function setToken(token: string): void {
    if (!wanted) return
    wanted = { ...wanted, auth: { ...wanted.auth, token } }
    if (socket) socket.auth = wanted.auth
  }

  function close(): void {
    epoch++
    stopTimers()
    wanted = null
    triedToken = null
    attempts = 0
    failures = 0
    heardAt = 0
    silenceMs = 0
    isRenewed = false
    const closing = socket
    socket = null
    closing?.off()
    closing?.disconnect()
  }

  /** Connects without waiting for the next retry. */
  function hurry(): void {
    failures = 0
    void tryNow()
  }

  function restart(): void {
    socket?.disconnect()
    void tryNow()
  }

  return {
    open(handshake: Handshake): void {
      close()
      wanted = handshake
      void tryNow()
    },
    /** Reports nothing: the listeners go first. */
    close,
    getSocket: () => socket,
    isOpen: () => wanted !== null,
    isConnected: () => socket?.connected ?? false,
    /** While a connection is reported: how long the server had not been heard before. Sleep counts. */
    getSilence: () => silenceMs,
    hurry,
    hurrySoon: () => void clock.setTimeout(hurry, VISIBLE_DELAY_MS),
    /** The next handshake presents the new token; a connection that stands is left alone. */
    updateToken(token: string): void {
      setToken(token)
      if (retryTimer === null) return
      // The delays go on growing: sockets that are all refused would otherwise hurry each other.
      isRenewed = true
      void tryNow()
    },
    /** Replaces a connection that seems dead by a new one of the same socket. */
    restart,
    /** For a page that was away: it may have slept longer than its connection lived. */
    restartIfSilent(): void {
      if (socket?.connected && clock.now() - heardAt > SILENCE_MS) restart()
    },
  }
}
