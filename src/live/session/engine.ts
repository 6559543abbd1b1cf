import { createSession, type Session, type SessionParts } from './session.ts'

/** A screen that is drawn anew binds again within this time, and keeps its connection. */
const RELEASE_MS = 100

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
  const { clock, connection } = parts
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

  return {
    /** Asks for the socket until the returned function is called; a running session goes first. */
    bind(binding: Binding): () => void {
      const ownerId = `room-socket-${++bindingCount}`
      bindings.set(ownerId, binding)
      connect(ownerId, binding)
      return () => {
        bindings.delete(ownerId)
        clock.setTimeout(() => connection.getState().release(ownerId), RELEASE_MS)
      }
    },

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
      return session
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
