import type { Clock } from '#core/page/clock.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import type { MuteState } from '../conversations/conversations-client.ts'
import { serviceClock } from '../messages/page-messages.ts'

export type NotifyLevel = 'all' | 'mentions' | 'muted'

/** A mute whose end is no time has none. */
export function isMuted({ muted, muteUntil }: MuteState, now: number): boolean {
  return muted === true && !(Date.parse(muteUntil ?? '') <= now)
}

/** Which conversations may make themselves heard. */
export function createNotifyLevels(clock: Clock) {
  /** What members have chosen for themselves; it comes before a mute. */
  const levels = new Map<string, NotifyLevel>()
  const mutes = new Map<string, MuteState>()

  function notifyLevel(conversationId: string): NotifyLevel {
    const level = levels.get(conversationId)
    if (level) return level
    const mute = mutes.get(conversationId)
    return mute && isMuted(mute, clock.now()) ? 'muted' : 'all'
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
    setConversationMuteState(conversationId: string, muted: boolean, until?: string | null): void {
      mutes.set(conversationId, { muted, muteUntil: until })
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

export const notifyLevels = createNotifyLevels(serviceClock)

export const { notifyLevel, setConversationMuteState } = notifyLevels

onSignOut('stores', notifyLevels.clear)
