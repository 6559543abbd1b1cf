import type { Caller } from './router.ts'

/** The three namespaces that clients connect to. */
export type Namespace = '/' | '/notifications' | '/chat-v2'

/** Conversation sockets have a second node, which lies at this path of the same server. */
export const SECOND_NODE = '/second-node'

/** One socket of one client. */
export interface Connection {
  readonly namespace: Namespace
  readonly caller: Caller
  /** Where the client found the services; absent when the driver acts. */
  readonly reached?: { origin: string; isSecondNode: boolean }
  /** What it asked to hear about, and how often it asked. */
  readonly topics: Map<string, number>
  send(event: string, payload: unknown): void
}

/** Who is connected at this moment. */
export function createConnections() {
  const open = new Map<string, Set<Connection>>()

  return {
    add(connection: Connection): void {
      const { uid } = connection.caller
      open.set(uid, (open.get(uid) ?? new Set()).add(connection))
    },

    remove(connection: Connection): void {
      const { uid } = connection.caller
      const others = open.get(uid)
      others?.delete(connection)
      if (others?.size === 0) open.delete(uid)
    },

    countOf: (uid: string): number => open.get(uid)?.size ?? 0,

    /** The sockets of these people in a namespace, each person's in the order they came. */
    of(namespace: Namespace, ...uids: string[]): Connection[] {
      return uids
        .flatMap((uid) => [...(open.get(uid) ?? [])])
        .filter((connection) => connection.namespace === namespace)
    },

    /** Everybody's sockets that asked to hear about this. */
    hearing(namespace: Namespace, topic: string): Connection[] {
      return [...open.values()]
        .flatMap((connections) => [...connections])
        .filter((connection) => connection.namespace === namespace && connection.topics.has(topic))
    },
  }
}

export type Connections = ReturnType<typeof createConnections>
