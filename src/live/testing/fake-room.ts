/*
 * Plays the conversation server and its socket in memory. A request emitted on a socket is
 * recorded, may meet a planned fault, and is otherwise answered by events after a short delay on
 * the given clock. The room keeps two ledgers: what others send, which a join announces, and what
 * this person is believed to send. Tests change the room, break or silence connections, and read
 * the ledgers and listeners afterwards.
 */
import { EventEmitter } from 'node:events'
import type { Clock } from '#core/page/clock.ts'
import type { Fields } from '#lib/readers.ts'
import type { OpenSocket, SocketLike } from '#realtime/sockets/socket-like.ts'

export const SELF = 'me'
const LATENCY_MS = 10
const PING_MS = 25_000

/** What becomes of the next request of a kind: no answer, a late one, or another. */
type Fault = 'lose' | number | [event: string, fields: Fields]

/** The other side of the conversation socket, which forgets a producer only when it is told to. */
export function createFakeRoom(clock: Clock) {
  const sockets: { emitter: EventEmitter; socket: SocketLike; roomId: unknown; break(): void }[] =
    []
  const faults = new Map<string, Fault[]>()
  /** Connections that carry nothing any more, although nobody has closed them. */
  const dead = new Set<string | undefined>()
  // One counter for connections, answers and producers, so no two ids share a number.
  let count = 0

  function send(event: string, fields: Fields = {}, delayMs = LATENCY_MS): void {
    // The connection is chosen now and checked again on delivery. If it drops and reconnects
    // within the delay, the socket is the same but its id is new, and the event is lost.
    const to = sockets.find(({ socket }) => socket.connected)
    const connectionId = to?.socket.id
    clock.setTimeout(() => {
      if (!to?.socket.connected || to.socket.id !== connectionId || dead.has(connectionId)) return
      to.emitter.emit(event, { conversationId: to.roomId, ...fields })
    }, delayMs)
  }

  function answersTo(event: string, request: Fields): [string, Fields][] {
    const { direction, transportId, producerId, consumerId } = request
    const id = `${event}-${++count}`
    const theirs = room.theirs.get(String(producerId))
    if (event === 'room:join') {
      const participants = [SELF, ...room.people].map((userId) => ({ userId, isMuted: false }))
      const announcements = [...room.theirs.values()].map((it): [string, Fields] => [
        'room:new-producer',
        it,
      ])
      // The order matters to a client: first who is there, then the join itself, then one
      // announcement for each producer already sending.
      return [['room:participants', { participants }], ['room:joined', {}], ...announcements]
    }
    if (event === 'room:get-rtp-capabilities') return [['room:rtp-capabilities', {}]]
    if (event === 'room:create-transport') return [['room:transport-created', { direction, id }]]
    if (event === 'room:connect-transport') return [['room:transport-connected', { transportId }]]
    if (event === 'room:resume-consumer') return [['room:consumer-resumed', { consumerId }]]
    // A producer that has gone meanwhile gets no answer, so the request ends in the empty list
    // below.
    if (event === 'room:consume' && theirs) {
      return [['room:consumed', { ...theirs, consumerId: id, rtpParameters: {} }]]
    }
    if (event === 'room:close-producer') room.mine.delete(String(producerId))
    if (event === 'room:leave') room.mine.clear()
    if (event !== 'room:produce') return []
    // Entered as soon as the request is heard. If the answer comes late or gets lost on the way,
    // the room still believes in this producer.
    room.mine.set(id, Object(request.appData).source ?? request.kind)
    return [['room:produced', { producerId: id }]]
  }

  function hear(event: string, request: Fields): void {
    room.heard.push({ event, ...request })
    // Each request uses up one planned fault; with none left it is answered as usual. A lost or
    // replaced answer also skips `answersTo`, so the ledger of own producers stays as it was.
    const fault = faults.get(event)?.shift()
    if (fault === 'lose') return
    const answers = Array.isArray(fault) ? [fault] : answersTo(event, request)
    // Undefined, not null, because only undefined lets `send` fall back to its usual delay.
    const delayMs = typeof fault === 'number' ? fault : undefined
    // Fields of the request are echoed under those of the answer, so the client can match the two.
    for (const [name, fields] of answers) send(name, { ...request, ...fields }, delayMs)
  }

  const open: OpenSocket = (address, { auth }) => {
    // Zero lifts Node's limit, which would otherwise warn above ten listeners for one event.
    const emitter = new EventEmitter().setMaxListeners(0)
    const close = (reason: string) => {
      if (!socket.connected) return
      // Set before the event, so a listener that looks at the socket already finds it
      // disconnected.
      socket.connected = false
      emitter.emit('disconnect', reason)
    }
    let attempt: unknown
    const socket = {
      id: '',
      connected: false,
      active: true,
      auth,
      io: {
        on(_: string, ping: () => void) {
          // Pings go on being scheduled on a silent connection but are not passed on, which is how
          // a client can notice the silence. A reconnect has a new id, and the pings are heard
          // again.
          if (socket.connected && !dead.has(socket.id)) ping()
          clock.setTimeout(() => socket.io.on('ping', ping), PING_MS)
        },
      },
      connect() {
        attempt = clock.setTimeout(() => {
          // Read when the attempt ends, not when it starts: a network that returns within the 10
          // ms still connects.
          if (room.isDown) return void emitter.emit('connect_error', new Error('down'))
          Object.assign(socket, { connected: true, id: `connection-${++count}` })
          room.address = address
          emitter.emit('connect')
        }, LATENCY_MS)
      },
      disconnect() {
        // An attempt under way must be cancelled too, or the socket would connect after it was
        // told to stop.
        clock.clearTimeout(attempt)
        close('io client disconnect')
      },
      emit: (event: string, request: Fields) => dead.has(socket.id) || hear(event, request),
      timeout: () => socket,
      on: emitter.on.bind(emitter),
      off(event?: string, listener?: () => void) {
        if (event && listener) emitter.off(event, listener)
        else emitter.removeAllListeners()
      },
    } as SocketLike & { connected: boolean }
    sockets.push({
      emitter,
      socket,
      roomId: auth.conversationId,
      break: () => close('transport close'),
    })
    return socket
  }

  const room = {
    open,
    send,
    /** Answers whether anybody listened. */
    sendNow(event: string, fields: Fields): boolean {
      // Delivered at once, without delay and even on a silent connection, so the caller knows at
      // its return whether the event took effect.
      const to = sockets.find(({ socket }) => socket.connected)
      return to?.emitter.emit(event, { conversationId: to.roomId, ...fields }) ?? false
    },
    isDown: false,
    address: '',
    heard: [] as Fields[],
    people: new Set<string>(),
    theirs: new Map<string, Fields>(),
    /** What the others believe this person sends. */
    mine: new Map<string, string>(),
    // Replaces the whole queue: `fault('room:join', 'lose', 500)` loses the first join, answers
    // the second after 500 ms, and leaves later ones alone.
    fault: (event: string, ...next: Fault[]) => void faults.set(event, next),
    mend(): void {
      faults.clear()
      room.isDown = false
    },
    drop(): void {
      for (const socket of sockets) socket.break()
    },
    /** As when a phone has moved to another network: only a new connection gets through. */
    fallSilent(): void {
      for (const { socket } of sockets) dead.add(socket.id)
    },
    produce(userId: string, kind: string, appData: Fields | null = {}): string {
      const producerId = `${userId}-${kind}-${++count}`
      room.people.add(userId)
      room.theirs.set(producerId, { producerId, userId, kind, appData })
      send('room:new-producer', room.theirs.get(producerId))
      return producerId
    },
    closeProducer(producerId: string): void {
      room.theirs.delete(producerId)
      send('room:producer-closed', { producerId })
    },
    boundTo: () => sockets.find(({ socket }) => socket.connected)?.roomId,
    // One entry for each listener, so a join left behind shows as a second `room:joined`. The
    // colon keeps out `connect` and `disconnect`, which belong to the socket itself.
    listeners: () =>
      sockets.flatMap(({ emitter }) =>
        emitter
          .eventNames()
          .filter((event) => String(event).includes(':'))
          .flatMap((event) => emitter.listeners(event).map(() => event)),
      ),
  }
  return room
}
