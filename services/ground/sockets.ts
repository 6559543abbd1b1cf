import { wait } from './clock.ts'
import { type Connection, type Namespace, SECOND_NODE } from './connections.ts'
import type { Faults } from './faults.ts'
import { Malformed, record, type Shape, type Values } from './fields.ts'
import type { Ground } from './ground.ts'
import { type Caller, Refusal } from './router.ts'

interface Signal<S extends Shape> {
  caller: Caller
  body: Values<S>
  connection: Connection
  /** Answers with an event in place of an acknowledgement; faults hit it as they hit those. */
  reply: Connection['send']
}

/** What clients may say over a socket, as a route is for HTTP. */
export interface Handler {
  namespace: Namespace
  event: string
  fields: Shape
  answer(signal: Signal<Shape>): unknown
  refusal(code: string, message: string, sent: Record<string, unknown>): unknown
}

/** A refusal as nearly all clients read it. */
const refusalOf: Handler['refusal'] = (code, message) => ({ ok: false, code, message })

/**
 * An event and all the fields it may have. `answer` returns the acknowledgement, nothing when the
 * event has none, or throws a `Refusal` with a code.
 */
export function signal<S extends Shape>(
  namespace: Namespace,
  event: string,
  fields: S,
  answer: (signal: Signal<S>) => unknown,
  refusal = refusalOf,
): Handler {
  return { namespace, event, fields, answer: answer as Handler['answer'], refusal }
}

/** The client's end of a socket, as a transport gives it to the services. */
export interface Wire {
  send(event: string, payload: unknown): void
  /** The client hears that the service closed the socket, or only finds it broken. */
  close(how: 'ended' | 'broken'): void
}

/** The services' end of a socket, for its transport. */
export interface ServiceEnd {
  receive(event: string, payload: unknown, acknowledge?: (answer: unknown) => void): void
  closed(): void
}

/** The connection broke before anybody could answer. */
export class Broken extends Error {
  override name = 'Broken'
}

/** Reacts to people coming and going. */
export type Presence = (connection: Connection, isOpen: boolean) => void

const NAMESPACES = ['/', '/notifications', '/chat-v2'] as const

/** What else a conversation socket may tell about itself on its way in. */
const OF_CONVERSATION = ['chatType', 'participants', 'conversationId', 'userId']

export function createSockets(
  { tokens, connections, clock }: Ground,
  handlers: readonly Handler[],
  watchers: readonly Presence[],
  faults: Faults,
  isDown: () => boolean,
  complain: (complaint: string) => void,
) {
  const wires = new Map<Connection, Wire>()

  /** Answers an event, whoever it came from. */
  function handle(
    connection: Connection,
    event: string,
    payload: unknown,
    reply = connection.send,
  ): unknown {
    const { namespace, caller } = connection
    const about = (what: string) => complain(`${namespace} ${event}: ${what}`)
    const handler = handlers.find((each) => each.namespace === namespace && each.event === event)
    if (!handler) {
      about('there is no such event')
      return refusalOf('UNKNOWN_EVENT', 'There is no such event', {})
    }
    const { fields, answer, refusal } = handler
    const sent = Object(payload) as Record<string, unknown>
    const failed = (error: unknown) =>
      about(`the service itself failed: ${error instanceof Error ? error.stack : error}`)
    try {
      const answered = answer({ caller, connection, reply, body: record(fields)(payload, '') })
      return answered instanceof Promise ? void answered.catch(failed) : answered
    } catch (error) {
      if (error instanceof Refusal) return refusal(String(error.extra.code), error.message, sent)
      if (error instanceof Malformed) {
        about(error.message)
        return refusal('VALIDATION', error.message, sent)
      }
      failed(error)
      return refusal('INTERNAL', 'The service failed', sent)
    }
  }

  function callerOf(namespace: Namespace, auth: Record<string, unknown>): Caller {
    const known = namespace === '/' ? ['token', ...OF_CONVERSATION] : ['token']
    for (const name of Object.keys(auth)) {
      if (!known.includes(name)) complain(`${namespace}: auth.${name} is not a known field`)
    }
    return tokens.authenticate(new Headers({ authorization: `Bearer ${auth.token}` }))
  }

  function close(connection: Connection, how?: 'ended' | 'broken'): void {
    const wire = wires.get(connection)
    if (!wire) return
    wires.delete(connection)
    connections.remove(connection)
    if (how) wire.close(how)
    for (const watch of watchers) watch(connection, false)
  }

  function receive(
    connection: Connection,
    ...[event, payload, acknowledge]: Parameters<ServiceEnd['receive']>
  ): void {
    if (!wires.has(connection)) return
    const fault = faults.takeForSocket(connection.namespace, event, connection.caller.uid)
    const arrives = fault?.lose !== 'request' && fault?.answer === undefined
    // What the service says to this event then finds no connection any more.
    if (fault?.cut) close(connection, 'broken')
    const deliver = (send: () => void) => {
      if (fault?.lose) return
      if (fault?.delay === undefined) send()
      else void wait(clock, fault.delay).then(() => wires.has(connection) && send())
    }
    const reply: Connection['send'] = (...said) => deliver(() => connection.send(...said))
    const answer = arrives ? handle(connection, event, payload, reply) : fault?.answer
    if (answer !== undefined) deliver(() => acknowledge?.(answer))
  }

  return {
    /** Nobody can reach the services at all. */
    isDown,

    /**
     * Lets a client in, or throws `Broken`, or a `Refusal` that it hears. The transport hands over its
     * end as soon as the client knows that it is in.
     */
    async admit(
      { origin, pathname: namespace }: URL,
      auth: unknown,
    ): Promise<(wire: Wire) => ServiceEnd> {
      const isSecondNode = namespace === SECOND_NODE
      const known = isSecondNode ? '/' : NAMESPACES.find((one) => one === namespace)
      if (!known) {
        complain(`${namespace}: there is no such namespace`)
        throw new Refusal(404, 'Invalid namespace')
      }
      const caller = callerOf(known, Object(auth))
      const fault = faults.takeForSocket(known, 'connect', caller.uid)
      await wait(clock, fault?.delay)
      if (fault?.lose || fault?.cut || isDown()) throw new Broken()
      if (fault?.answer) throw new Refusal(401, String(fault.answer))

      return (wire) => {
        const connection: Connection = {
          namespace: known,
          caller,
          reached: { origin, isSecondNode },
          topics: new Map(),
          send: (event, payload) => wires.get(connection)?.send(event, payload),
        }
        wires.set(connection, wire)
        connections.add(connection)
        for (const watch of watchers) watch(connection, true)
        return {
          receive: (...sent) => receive(connection, ...sent),
          closed: () => close(connection),
        }
      }
    },

    /** Does what a client of this person would do by sending the event. */
    act(namespace: Namespace, caller: Caller, event: string, payload: unknown): unknown {
      return handle({ namespace, caller, topics: new Map(), send: () => {} }, event, payload)
    },

    /** As `act`, over a connection that the driver keeps for several events. */
    actOver: handle,

    /** Closes the sockets of one person, or of everybody. */
    cut(uid?: string, how: 'ended' | 'broken' = 'broken', only?: Namespace): void {
      for (const connection of [...wires.keys()]) {
        if (only && connection.namespace !== only) continue
        if (uid === undefined || connection.caller.uid === uid) close(connection, how)
      }
    },
  }
}

export type Sockets = ReturnType<typeof createSockets>
