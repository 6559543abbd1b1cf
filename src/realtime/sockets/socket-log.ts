import { type Clock, systemClock } from '#core/page/clock.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

const SOCKET_LOG_BUFFER_LIMIT = 500

export type SocketLogSource = 'chat' | 'notification' | 'system'

export type SocketLogCategory =
  | 'connection'
  | 'reconnect'
  | 'message'
  | 'emit'
  | 'event'
  | 'conversation'
  | 'room'
  | 'notification'
  | 'sfu'
  | 'error'
  | 'lifecycle'

interface NewEntry {
  level: 'debug' | 'info' | 'warn' | 'error'
  category: SocketLogCategory
  source: SocketLogSource
  direction: 'inbound' | 'outbound' | 'internal'
  event: string
  summary: string
  data?: unknown
  meta?: unknown
}

export interface SocketLogEntry extends NewEntry {
  id: string
  timestamp: number
}

class SocketLogEvent extends Event {
  readonly entry: SocketLogEntry
  constructor(entry: SocketLogEntry) {
    super('socket-log')
    this.entry = entry
  }
}

const MESSAGE_EVENTS = /^chat:(appended|edited|deleted|(append|edit|delete)$)/
const CONVERSATION_EVENTS = /^chat:(conversation|batch|(unread-batches|seen)$)/
const SFU_EVENTS = /^room:(rtp|transport|produce|consume)/
const ROOM_EVENTS = /^(room:|chat:room|chat:create-room)/
const CONNECTION_EVENTS = /^(connect|disconnect|connect_error)$/

export function categorizeEvent(name: string): SocketLogCategory {
  if (MESSAGE_EVENTS.test(name)) return 'message'
  if (CONVERSATION_EVENTS.test(name)) return 'conversation'
  if (SFU_EVENTS.test(name)) return 'sfu'
  if (ROOM_EVENTS.test(name)) return 'room'
  if (name.startsWith('notification:')) return 'notification'
  if (CONNECTION_EVENTS.test(name)) return 'connection'
  return 'event'
}

const LOOKS: Record<SocketLogCategory, { symbol: string; colour: string }> = {
  connection: { symbol: '🔌', colour: 'seagreen' },
  reconnect: { symbol: '🔄', colour: 'darkorange' },
  message: { symbol: '💬', colour: 'royalblue' },
  emit: { symbol: '📤', colour: 'slateblue' },
  event: { symbol: '📥', colour: 'teal' },
  conversation: { symbol: '👥', colour: 'steelblue' },
  room: { symbol: '🚪', colour: 'purple' },
  notification: { symbol: '🔔', colour: 'goldenrod' },
  sfu: { symbol: '🎥', colour: 'mediumvioletred' },
  error: { symbol: '❌', colour: 'crimson' },
  lifecycle: { symbol: '♻️', colour: 'gray' },
}

const ARROWS = { inbound: '◀', outbound: '▶', internal: '●' }

function printToConsole(entry: SocketLogEntry): void {
  const { symbol, colour } = LOOKS[entry.category]
  const prefix = `${symbol} [${entry.source}] ${ARROWS[entry.direction]}`
  const line = [
    `%c${prefix} %c${entry.event}%c — ${entry.summary}`,
    `color: ${colour}; font-weight: bold`,
    `color: ${colour}; font-weight: normal`,
    '',
  ]
  if (entry.data === undefined) {
    console.log(...line)
    return
  }
  console.groupCollapsed(...line)
  console.log('Data:', entry.data)
  if (entry.meta !== undefined) console.log('Meta:', entry.meta)
  console.log('Timestamp:', new Date(entry.timestamp).toISOString())
  console.groupEnd()
}

/** What happened on the sockets lately, for whoever looks for a fault. */
export function createSocketLogger(clock: Clock) {
  /** A ring: once it is full, `oldest` is where the next entry goes. */
  let ring: SocketLogEntry[] = []
  let oldest = 0
  let count = 0
  const bus = new EventTarget()

  function log(given: NewEntry): void {
    const timestamp = clock.now()
    const entry = { id: `slog_${++count}_${timestamp}`, timestamp, ...given }
    ring[oldest] = entry
    oldest = (oldest + 1) % SOCKET_LOG_BUFFER_LIMIT
    bus.dispatchEvent(new SocketLogEvent(entry))
    if (logger.enabled) printToConsole(entry)
  }

  const internal =
    (category: 'connection' | 'reconnect' | 'error' | 'lifecycle', level: NewEntry['level']) =>
    (source: SocketLogSource, summary: string, data?: unknown) =>
      log({ level, category, source, direction: 'internal', event: category, summary, data })

  const logger = {
    /** Whether entries are printed; switched on by hand, in the console or a debugger. */
    enabled: false,
    bus,
    log,
    connection: internal('connection', 'info'),
    reconnect: internal('reconnect', 'warn'),
    error: internal('error', 'error'),
    lifecycle: internal('lifecycle', 'info'),
    inbound(source: SocketLogSource, event: string, summary: string, data?: unknown): void {
      const category = categorizeEvent(event)
      log({ level: 'debug', category, source, direction: 'inbound', event, summary, data })
    },
    outbound(source: SocketLogSource, event: string, summary: string, data?: unknown): void {
      log({ level: 'debug', category: 'emit', source, direction: 'outbound', event, summary, data })
    },
    subscribe(listener: (entry: SocketLogEntry) => void): () => void {
      const hear = (event: Event) => listener((event as SocketLogEvent).entry)
      bus.addEventListener('socket-log', hear)
      return () => bus.removeEventListener('socket-log', hear)
    },
    /** The entries, from old to new. */
    getBuffer: (): SocketLogEntry[] => [...ring.slice(oldest), ...ring.slice(0, oldest)],
    clearBuffer(): void {
      ring = []
      oldest = 0
    },
  }
  return logger
}

export type SocketLogger = ReturnType<typeof createSocketLogger>

export const socketLogger = createSocketLogger(systemClock)

// Its entries hold what people wrote.
onSignOut('stores', socketLogger.clearBuffer)
