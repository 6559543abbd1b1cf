import type { Clock } from './clock.ts'
import { Refusal } from './router.ts'
import { Broken, type ServiceEnd, type Sockets } from './sockets.ts'

/** How often the services say that they are still there, as Socket.IO does unless told otherwise. */
const HEARTBEAT_MS = 25_000

// biome-ignore lint/suspicious/noExplicitAny: each event has its own arguments, known to its listener
type Listener = (...args: any[]) => void

/** What a client of ours uses of a Socket.IO socket. */
export interface LabSocket {
  readonly id: string | undefined
  readonly connected: boolean
  readonly active: boolean
  auth: unknown
  readonly io: { on(event: 'ping', listener: () => void): unknown }
  connect(): void
  disconnect(): void
  emit(event: string, ...args: unknown[]): void
  timeout(delayMs: number): { emit(event: string, ...args: unknown[]): void }
  on(event: string, listener: Listener): void
  off(event?: string, listener?: Listener): void
}

interface Sent {
  event: string
  payload: unknown
  /** Hands over the acknowledgement, or the reason why none will come. */
  settle?: (error: Error | null, answer?: unknown) => void
}

type Line = (arrive: () => void) => void

/** One attempt to connect and what came of it. */
interface Link {
  toServices: Line
  toClient: Line
  end?: ServiceEnd
}

interface Surroundings {
  sockets: Sockets
  clock: Clock
  /** How long the next thing is on its way, in milliseconds. */
  latency: () => number
}

/** What the other side gets is a copy, and holds only what JSON can say. */
const copied = (value: unknown) => (value === undefined ? null : JSON.parse(JSON.stringify(value)))

/**
 * A Socket.IO client in the services' own process: the library's order of events, but no network and
 * no time except the clock's. Like the library without reconnection, it connects only when told to.
 */
export function createInProcessSocket(
  { sockets, clock, latency }: Surroundings,
  /** Null when there is no server at the address. */
  address: URL | null,
  firstAuth: unknown,
): LabSocket {
  const listeners: { event: string; listener: Listener }[] = []
  const heartbeatListeners: (() => void)[] = []
  const unanswered = new Set<Sent>()
  let unsent: Sent[] = []
  let link: Link | null = null
  let connections = 0
  let id: string | undefined
  let isActive = false

  function fire(event: string, ...args: unknown[]): void {
    for (const each of listeners.filter((one) => one.event === event)) each.listener(...args)
  }

  /** One direction of a connection: whatever is on its way arrives in its order. */
  function createLine(): Line {
    const onItsWay: (() => void)[] = []
    const next = () => onItsWay.shift()?.()
    return (arrive) => {
      onItsWay.push(arrive)
      const delay = latency()
      if (delay > 0) clock.setTimeout(next, delay)
      else queueMicrotask(next)
    }
  }

  function awaitAnswer(sent: Sent, callback: Listener, delayMs?: number): void {
    const giveUp = () => {
      unsent = unsent.filter((other) => other !== sent)
      sent.settle?.(new Error('operation has timed out'))
    }
    const timer = delayMs === undefined ? null : clock.setTimeout(giveUp, delayMs)
    unanswered.add(sent)
    sent.settle = (error, answer) => {
      if (!unanswered.delete(sent)) return
      clock.clearTimeout(timer)
      if (delayMs !== undefined) callback(error, answer)
      else if (!error) callback(answer)
    }
  }

  function transmit({ event, payload, settle }: Sent): void {
    const through = link
    if (!through) return
    const acknowledge = (answer: unknown) => {
      const copy = copied(answer)
      through.toClient(() => link === through && settle?.(null, copy))
    }
    through.toServices(() => through.end?.receive(event, payload, settle && acknowledge))
  }

  function emit(event: string, args: unknown[], delayMs?: number): void {
    const callback = args.at(-1)
    const sent: Sent = {
      event,
      payload: copied(typeof args[0] === 'function' ? undefined : args[0]),
    }
    if (typeof callback === 'function') awaitAnswer(sent, callback as Listener, delayMs)
    if (id) transmit(sent)
    else unsent.push(sent)
  }

  function heartbeat(of: Link): void {
    clock.setTimeout(() => {
      if (link !== of) return
      for (const listener of heartbeatListeners) listener()
      heartbeat(of)
    }, HEARTBEAT_MS)
  }

  function connected(through: Link): void {
    connections += 1
    id = `connection-${connections}`
    heartbeat(through)
    const waiting = unsent
    unsent = []
    for (const sent of waiting) transmit(sent)
    fire('connect')
  }

  function disconnected(reason: string): void {
    link = null
    id = undefined
    fire('disconnect', reason)
    for (const sent of [...unanswered]) {
      if (!unsent.includes(sent)) sent.settle?.(new Error('socket has been disconnected'))
    }
  }

  async function knock(mine: Link, auth: unknown): Promise<void> {
    const hear = (arrive: () => void) => mine.toClient(() => link === mine && arrive())
    /** A break is found at once, and takes along what was on its way. */
    const breakOff = () => queueMicrotask(() => link === mine && disconnected('transport close'))
    const refuse = (error: Error) => {
      link = null
      fire('connect_error', error)
    }
    if (address === null || sockets.isDown()) {
      hear(() => refuse(new Error('websocket error')))
      return
    }
    try {
      const handOver = await sockets.admit(address, auth)
      hear(() => connected(mine))
      mine.end = handOver({
        send(event, payload) {
          const copy = copied(payload)
          hear(() => fire(event, copy))
        },
        close(how) {
          if (how === 'broken') return breakOff()
          hear(() => {
            isActive = false
            disconnected('io server disconnect')
          })
        },
      })
      if (link !== mine) mine.end.closed()
    } catch (error) {
      if (error instanceof Broken) return breakOff()
      if (!(error instanceof Refusal)) throw error
      hear(() => {
        isActive = false
        refuse(new Error(error.message))
      })
    }
  }

  return {
    get id() {
      return id
    },
    get connected() {
      return id !== undefined
    },
    get active() {
      return isActive
    },
    auth: firstAuth,
    io: { on: (_event, listener) => heartbeatListeners.push(listener) },

    connect() {
      isActive = true
      if (link) return
      const mine: Link = { toServices: createLine(), toClient: createLine() }
      link = mine
      const auth = copied(this.auth)
      mine.toServices(() => knock(mine, auth))
    },

    disconnect() {
      isActive = false
      const left = link
      link = null
      left?.toServices(() => left.end?.closed())
      if (id) disconnected('io client disconnect')
    },

    emit: (event, ...args) => emit(event, args),
    timeout: (delayMs) => ({ emit: (event, ...args) => emit(event, args, delayMs) }),

    on(event, listener) {
      listeners.push({ event, listener })
    },

    off(event, listener) {
      const kept = listeners.filter(
        (each) =>
          (event !== undefined && each.event !== event) ||
          (listener !== undefined && each.listener !== listener),
      )
      listeners.splice(0, listeners.length, ...kept)
    },
  }
}
