import type { Clock } from '#core/page/clock.ts'
import type { OpenSocket } from './socket-like.ts'
import type { SocketLogger } from './socket-log.ts'

export type PageSignal = 'online' | 'offline' | 'visible'

/** The page that sockets live in; a test brings its own. */
export interface SocketPage {
  clock: Clock
  /** A number from 0 to 1, so that not everybody comes back at once after a server restart. */
  random(): number
  /** Loads the library when the first connection is wanted. */
  loadSocketClient(): Promise<OpenSocket>
  /** Returns how to stop listening. */
  onSignal(listener: (signal: PageSignal) => void): () => void
  session: {
    currentAccessToken(): string | null
    currentUserId(): string | null
    refreshAccessToken(): Promise<string>
  }
  log: SocketLogger
}
