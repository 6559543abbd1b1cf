/*
 * Decides whether a conversation may notify, from two maps keyed by conversation id: chosen
 * levels, and mutes with an optional end. Both questions go through notifyLevel, which looks at
 * the mute only when no level was chosen. One shared instance runs on the system clock, and a
 * sign-out empties both maps.
 */
import { type Clock, systemClock } from '#core/page/clock.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'

export type NotifyLevel = 'all' | 'mentions' | 'muted'

interface MuteState {
  muted: boolean
  /** Absent while it has no end. */
  until?: number
}

/** Which conversations may make themselves heard. */
export function createNotifyLevels(clock: Clock) {
  /** What members have chosen for themselves; it comes before a mute. */
  const levels = new Map<string, NotifyLevel>()
  const mutes = new Map<string, MuteState>()

  function notifyLevel(conversationId: string): NotifyLevel {
    const level = levels.get(conversationId)
    if (level) return level
    const { muted = false, until = Number.POSITIVE_INFINITY } = mutes.get(conversationId) ?? {}
    // The end is exclusive: a mute until 1000 holds at 999 and is over at 1000. Its entry stays in
    // the map and simply stops counting.
    return muted && until > clock.now() ? 'muted' : 'all'
  }

  return {
    notifyLevel,
    shouldNotify(conversationId: string, mentioned: boolean): boolean {
      const level = notifyLevel(conversationId)
      return level === 'all' || (level === 'mentions' && mentioned)
    },
    setConversationNotifyLevel(conversationId: string, level: NotifyLevel): void {
      levels.set(conversationId, level)
    },
    clearConversationNotifyLevel(conversationId: string): void {
      levels.delete(conversationId)
    },
    /** An end that is no time counts as none. */
    setConversationMuteState(conversationId: string, muted: boolean, until?: string | null): void {
      const end = until ? Date.parse(until) : Number.NaN
      // A stored NaN would end the mute at once, since no comparison with NaN is true.
      mutes.set(conversationId, Number.isNaN(end) ? { muted } : { muted, until: end })
    },
    clearConversationMuteState(conversationId: string): void {
      mutes.delete(conversationId)
    },
    clear(): void {
      levels.clear()
      mutes.clear()
    },
  }
}

export type NotifyLevels = ReturnType<typeof createNotifyLevels>

export const notifyLevels = createNotifyLevels(systemClock)

/**
 * These work without their object because they use the closure's maps and never `this`.
 */
export const {
  notifyLevel,
  shouldNotify,
  setConversationNotifyLevel,
  clearConversationNotifyLevel,
  setConversationMuteState,
  clearConversationMuteState,
} = notifyLevels

onSignOut('stores', notifyLevels.clear)
