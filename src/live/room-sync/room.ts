import type { RoomSettings } from '#core/cache/conversation-lists.ts'
import type { Fields } from '#lib/readers.ts'
import type { SocketLogger } from '#realtime/sockets/socket-log.ts'
import type { ConferenceStore } from '../conference-store.ts'
import type { Lifetime } from '../lifetime.ts'
import type { UserProfileService } from '../profiles.ts'
import type { SfuClient } from '../sfu/client.ts'
import type { RoomWire } from '../sfu/signal.ts'

/** What the handlers need of the page. */
export interface RoomParts {
  store: ConferenceStore
  sfu: SfuClient
  profiles: UserProfileService
  log: SocketLogger
  fetchRoles(conversationId: string): Promise<{ host: string[]; coHost: string[] }>
  patchLists(conversationId: string, settings: RoomSettings): void
  /** A toast; one with the id of another takes its place. */
  say(kind: 'info' | 'success' | 'warning' | 'error', text: string, id?: string): void
  inCallContext(): boolean
}

/** What a room's events mean for the session itself. */
export interface SessionEvents {
  /** The room has answered, or tells of others as it does only to those inside. */
  joined(): void
  failed(text: string): void
  redirected(endpointUrl: string | null): void
  closed(why: 'roomTerminated' | 'selfBlocked'): void
  /** `then`: once it holds. A microphone that a host opens waits until its owner can see that. */
  mutedByHost(muted: boolean, then: () => void): void
  /** The list of people is new, and one's own entry with it. */
  listed(): void
}

/** One join, as its handlers see it. */
export interface Room extends RoomParts {
  wire: RoomWire
  life: Lifetime
  selfId: string
  session: SessionEvents
  /** Whom the server has reported as being here, also to an earlier join of this session. */
  present: Set<string>
  /** Whether the server has called somebody muted. Its list of people may leave that out. */
  saidMuted: Map<string, boolean>
  /** Events of this room. */
  on(event: string, hear: (payload: Fields) => void): void
  /** Events of this room that name somebody. */
  onUser(event: string, hear: (userId: string, payload: Fields) => void): void
  /** Events that may name no room. */
  onAny(event: string, hear: (payload: Fields) => void): void
}
