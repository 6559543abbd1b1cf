import type { Clock } from '#core/page/clock.ts'
import { type Fields, fieldsOf, textOrNull } from '#lib/readers.ts'
import type { ConversationSocket } from '#realtime/sockets/conversation-socket.ts'
import { Lifetime } from '../lifetime.ts'

/** How long the media server may take to answer a request. */
const SIGNAL_TIMEOUT_MS = 15_000

/** The media server refused, as opposed to not answering. */
export class SignalingFailureError extends Error {
  override name = 'SignalingFailureError'
}

/** One room, as it is reached over the conversation socket. */
export interface RoomWire {
  socket: Pick<ConversationSocket, 'emit' | 'getSocket' | 'restart'>
  clock: Clock
  conversationId: string
}

export function tell({ socket, conversationId }: RoomWire, event: string, fields?: Fields): void {
  socket.emit(event, { conversationId, ...fields })
}

/** Listens on the socket of this moment, to events of any room. */
export function listen(
  wire: RoomWire,
  life: Lifetime,
  event: string,
  hear: (payload: Fields) => void,
): void {
  const socket = wire.socket.getSocket()
  const listener = (payload: unknown) => {
    // The socket goes on through its listeners although one of them has ended the others.
    if (!life.isOver) hear(fieldsOf(payload))
  }
  socket?.on(event, listener)
  life.onEnd(() => socket?.off(event, listener))
}

export const isAbsentOr = (value: unknown, wanted: string) => (value ?? wanted) === wanted

interface Exchange {
  event: string
  fields?: Fields
  answer: string
  accepts?(answer: Fields): boolean
  refusal?: { event: string; accepts(refusal: Fields): boolean }
  timeoutMs?: number
}

/** The server answers with an event, not with an acknowledgement, and to most failures not at all. */
export function signalRequest(wire: RoomWire, wanted: Lifetime, exchange: Exchange) {
  const { event, answer, accepts = () => true, refusal, timeoutMs = SIGNAL_TIMEOUT_MS } = exchange
  return new Promise<Fields>((resolve, reject) => {
    wanted.throwIfOver()
    if (!wire.socket.getSocket()) throw new Error(`Cannot emit ${event}: socket not connected`)
    const life = new Lifetime(wanted)
    life.onEnd(reject)
    life.after(wire.clock, timeoutMs, () =>
      life.end(new Error(`${event} timed out after ${timeoutMs}ms waiting for ${answer}`)),
    )
    listen(wire, life, answer, (payload) => {
      if (!isAbsentOr(payload.conversationId, wire.conversationId) || !accepts(payload)) return
      resolve(payload)
      life.end()
    })
    if (refusal) {
      listen(wire, life, refusal.event, (payload) => {
        if (!refusal.accepts(payload)) return
        life.end(new SignalingFailureError(textOrNull(payload.message) ?? `${event} failed`))
      })
    }
    tell(wire, event, exchange.fields)
  })
}
