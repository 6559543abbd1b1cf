import { type Clock, wait } from './clock.ts'
import type { Namespace } from './connections.ts'
import type { Incoming } from './router.ts'

/** Something that goes wrong on the way. */
export interface Fault {
  /** Any method when absent. */
  method?: string
  /** The end of the address without its query, such as "/auth/token/refresh". */
  path: string | RegExp
  /** A name in its query, where calls of one address ask for different things. */
  query?: string
  /** How many calls it hits: one, unless told otherwise. */
  times?: number
  /** The answer is ready, but arrives so much later, or when the promise is kept. */
  delay?: number | Promise<unknown>
  /**
   * The connection breaks before the service hears of the call, or before its answer arrives. After
   * "connection" the service has heard the call, and the browser repeats it by itself, as it does when a
   * connection that it had kept is cut.
   */
  lose?: 'request' | 'answer' | 'connection'
  /** The service hears the call twice, as after a repetition by the network. */
  twice?: boolean
  /** Answered in the service's place: text as a page of some proxy, anything else as JSON. */
  answer?: { status: number; body?: unknown }
}

/** Something that goes wrong on a socket. */
export interface SocketFault {
  /** An event that a client sends, or "connect" for its way in. */
  event: string
  namespace?: Namespace
  /** Whose sockets it hits; everybody's when absent. */
  uid?: string
  times?: number
  /** The acknowledgement, or the answering event, comes so much later, or when the promise is kept. */
  delay?: number | Promise<unknown>
  /** The service never hears of the event, or its answer never comes. The socket stays. */
  lose?: 'request' | 'answer'
  /** The connection breaks; the service heard of the event unless that was lost too. */
  cut?: boolean
  /** Acknowledged in the service's place. Of a refused way in, this is the reason. */
  answer?: unknown
}

type Handle = (incoming: Incoming) => Promise<Response>

/** What stands for an answer when the connection is cut without a word. */
export const CUT = Symbol('the connection is cut')

function standIn({ status, body }: NonNullable<Fault['answer']>): Response {
  if (body === undefined) return new Response(null, { status })
  if (typeof body !== 'string') return Response.json(body, { status })
  return new Response(body, { status, headers: { 'Content-Type': 'text/html' } })
}

export function createFaults(clock: Clock) {
  const faults: (Fault | SocketFault)[] = []

  /** The oldest that hits, which is spent by it. */
  function take<One extends Fault | SocketFault>(
    hits: (fault: Fault | SocketFault) => fault is One,
  ) {
    const fault = faults.find(hits)
    if (!fault) return undefined
    fault.times = (fault.times ?? 1) - 1
    if (fault.times <= 0) faults.splice(faults.indexOf(fault), 1)
    return fault
  }

  const hits = (fault: Fault, { method, url }: Incoming) =>
    (!fault.method || fault.method === method) &&
    (!fault.query || url.searchParams.has(fault.query)) &&
    (typeof fault.path === 'string'
      ? url.pathname.endsWith(fault.path)
      : fault.path.test(url.pathname))

  return {
    add(fault: Fault | SocketFault): void {
      faults.push({ ...fault })
    },

    takeForSocket(namespace: Namespace, event: string, uid?: string): SocketFault | undefined {
      return take(
        (fault): fault is SocketFault =>
          'event' in fault &&
          fault.event === event &&
          (!fault.namespace || fault.namespace === namespace) &&
          (!fault.uid || fault.uid === uid),
      )
    },

    /** Null stands for a call that fails, and `CUT` for one that the browser sends again. */
    async handle(incoming: Incoming, handle: Handle): Promise<Response | typeof CUT | null> {
      const fault = take((one): one is Fault => 'path' in one && hits(one, incoming))
      if (!fault) return handle(incoming)
      const { delay, lose, twice, answer } = fault
      const arrives = lose !== 'request' && !answer
      if (arrives && twice) await handle(incoming)
      const response = arrives ? await handle(incoming) : answer && standIn(answer)
      await wait(clock, delay)
      if (lose === 'connection') return CUT
      return lose || !response ? null : response
    },
  }
}

export type Faults = ReturnType<typeof createFaults>
