import { Lifetime } from '../lifetime.ts'
import { listen } from '../sfu/signal.ts'
import { createSession, type Session, type SessionParts } from './session.ts'

/** A screen that is drawn anew binds again within this time, and keeps its connection. */
const RELEASE_MS = 100
/** How long another device may take to follow somebody into a room that it takes over. */
const TAKEOVER_MS = 5000

export interface Binding {
  conversationId: string
  chatType: 'direct' | 'group' | 'room' | 'room_event'
  participants: readonly string[]
}

export interface EngineParts extends SessionParts {
  signedIn(): { userId: string | null; token: string | null }
}

/** Runs one session at a time, and keeps the conversation socket for it while it does. */
export function createEngine(parts: EngineParts) {
  const { clock, connection, socket } = parts
  /** The rooms that screens want the socket for, by owner id; the latest comes last. */
  const bindings = new Map<string, Binding>()
  let bindingCount = 0
  let running: Session | null = null

  function connect(
    ownerId: string,
    { conversationId, chatType, participants: ids }: Binding,
  ): void {
    const { userId, token } = parts.signedIn()
    if (!userId || !token) return
    if (running && running.conversationId !== conversationId) return
    const participants = [...new Set([...ids, userId])].filter(Boolean)
    const request = { token, conversationId, chatType, participants, ownerId }
    connection.getState().switchConversation(request)
  }

  /** Connects the socket to the session's room, also where it had given up. */
  function connectFor(session: Session): void {
    for (const [ownerId, binding] of bindings) {
      if (binding.conversationId === session.conversationId) connect(ownerId, binding)
    }
  }

  const leave = () => running?.life.end()

  /** Asks for the socket until the returned function is called; a running session goes first. */
  function bind(binding: Binding): () => void {
    const ownerId = `room-socket-${++bindingCount}`
    bindings.set(ownerId, binding)
    connect(ownerId, binding)
    return () => {
      bindings.delete(ownerId)
      clock.setTimeout(() => connection.getState().release(ownerId), RELEASE_MS)
    }
  }

  /**
   * Keeps a silent place in the room, also without a screen, until the other device has it: a service
   * could end for everybody what somebody is in with no device at all.
   */
  function keepPlace(conversationId: string): void {
    const binding = [...bindings.values()].find((it) => it.conversationId === conversationId)
    if (!binding) return
    const stay = new Lifetime()
    stay.onEnd(bind(binding))
    stay.after(clock, TAKEOVER_MS, () => stay.end())
    listen({ socket, clock, conversationId }, stay, 'room:error', ({ code }) => {
      if (code === 'JOIN_FAILED') stay.end()
    })
  }

  return {
    bind,

    /** Begins a session; null while nobody is signed in. The caller has ended all others properly before. */
    enter(conversationId: string): Session | null {
      leave()
      const { userId } = parts.signedIn()
      if (!userId) return null
      const session = createSession(parts, conversationId, userId)
      running = session
      session.life.onEnd(() => {
        running = null
      })
      function displace(): void {
        session.displace()
        keepPlace(conversationId)
      }
      return { ...session, displace }
    },

    join(session: Session): void {
      if (session.life.isOver) return
      connectFor(session)
      session.join()
    },
    leave,
    isRunning: () => running !== null,
  }
}

export type Engine = ReturnType<typeof createEngine>
