import { create } from 'zustand'
import { type Clock, systemClock } from '#core/page/clock.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

const ACTIVITY_KINDS = [
  'typing',
  'voice',
  'media',
  'listening',
  'thinking',
  'reading_record',
  'reading_plan',
  'reading_reminders',
  'searching_web',
  'working',
  'writing',
  'recording',
] as const
export type ActivityKind = (typeof ACTIVITY_KINDS)[number]

const PEOPLES_KINDS: readonly string[] = ['typing', 'voice', 'media']

export function isAssistantActivityKind(kind: string): boolean {
  return !PEOPLES_KINDS.includes(kind)
}

/** What somebody begins or stops doing in a conversation. */
export interface ActivityEvent {
  conversationId: string
  userId: string
  kind: ActivityKind
  state: 'start' | 'stop'
}

/** An event as it arrives, or null for one that says too little. */
export function readActivityEvent(payload: unknown): ActivityEvent | null {
  const { conversationId, userId, kind, state } = Object(payload) as Record<string, unknown>
  if (typeof conversationId !== 'string' || typeof userId !== 'string') return null
  if (typeof kind !== 'string' || !kind) return null
  if (state !== 'start' && state !== 'stop') return null
  // A newer assistant may do things that this client has no word for.
  const known = ACTIVITY_KINDS.find((each) => each === kind) ?? 'working'
  return { conversationId, userId, kind: known, state }
}

/** Whoever is active says so every few seconds: after so long a silence their "stop" was lost. */
const ACTIVITY_LIFE_MS = 8000

export interface Activity {
  kind: ActivityKind
  /** When the activity was last heard of. */
  at: number
  /** When this person's present run began, whatever its kinds. */
  since: number
}

type Actors = ReadonlyMap<string, Activity>

export interface ActivityState {
  /** Who does what, by conversation and then by user. */
  byConversation: ReadonlyMap<string, Actors>
  apply(event: ActivityEvent): void
  clearActor(conversationId: string, userId: string): void
  clearAll(): void
}

export const isCurrent = ({ at }: Activity, now: number) => now - at <= ACTIVITY_LIFE_MS

export function createActivityStore(clock: Clock) {
  return create<ActivityState>()((set, get) => {
    const setActors = (conversationId: string, actors: Actors) =>
      set({ byConversation: new Map(get().byConversation).set(conversationId, actors) })

    return {
      byConversation: new Map(),
      apply({ conversationId, userId, kind, state }) {
        if (state === 'stop') {
          get().clearActor(conversationId, userId)
          return
        }
        const at = clock.now()
        const actors = get().byConversation.get(conversationId)
        const before = actors?.get(userId)
        const since = before && isCurrent(before, at) ? before.since : at
        setActors(conversationId, new Map(actors).set(userId, { kind, at, since }))
      },
      clearActor(conversationId, userId) {
        const actors = new Map(get().byConversation.get(conversationId))
        if (actors.delete(userId)) setActors(conversationId, actors)
      },
      clearAll() {
        if (get().byConversation.size > 0) set({ byConversation: new Map() })
      },
    }
  })
}

export const useActivityStore = createActivityStore(systemClock)

onSignOut('stores', () => useActivityStore.getState().clearAll())
