/*
 * Wraps a socket handler for events that concern one room. It takes the conversation id out of the
 * body, puts it into each reply, and turns a thrown Refusal into an error event.
 */
import type { Connection } from '../ground/connections.ts'
import { type Shape, text, type Values } from '../ground/fields.ts'
import { Refusal } from '../ground/router.ts'
import { type Handler, signal } from '../ground/sockets.ts'

export interface RoomSignal<S extends Shape> {
  roomId: string
  connection: Connection
  body: Values<S>
  reply(event: string, fields?: object): void
}

/**
 * Drops a leading word and colon: "FORBIDDEN: Not here" becomes "Not here".
 */
export const errorEventOf = ({ extra, message }: Refusal) => ({
  ...extra,
  message: message.replace(/^\w+: /, ''),
})

/** An event about one room. None is acknowledged: answers are events, and a refusal is `room:error`. */
export function roomSignal<S extends Shape>(
  event: string,
  fields: S,
  answer: (signal: RoomSignal<S>) => unknown,
): Handler {
  // The id comes last, so it wins over a field of the same name.
  return signal('/', event, { ...fields, conversationId: text() }, (sent) => {
    const { conversationId, ...body } = sent.body
    const reply = (name: string, more?: object) => sent.reply(name, { conversationId, ...more })
    try {
      const roomId = String(conversationId)
      return answer({ roomId, connection: sent.connection, body: body as Values<S>, reply })
    } catch (error) {
      // Anything but a refusal goes on to the caller.
      if (!(error instanceof Refusal)) throw error
      return reply('room:error', errorEventOf(error))
    }
  })
}
