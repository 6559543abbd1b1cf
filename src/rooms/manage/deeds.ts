import type { HttpOptions } from '#core/http/http-client.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { roomManageApi } from './api.ts'
import type { AuditEntry } from './records.ts'
import type { AUDIT_ACTION_KEYS } from './tables.ts'

export interface Deed {
  action: keyof typeof AUDIT_ACTION_KEYS
  targetUid?: string
  reasonId?: string
}

/** Nobody waits longer for a slow history before they can ban somebody. */
const HISTORY_WITHIN_MS = 5000
const UNREAD = Number.POSITIVE_INFINITY

/** When `byUid` has done just this deed, the newest first. */
export function timesOf(history: readonly AuditEntry[], deed: Deed, byUid: string): number[] {
  const wanted = Object.entries({ ...deed, byUid }) as [keyof AuditEntry, string][]
  return history
    .filter((entry) => wanted.every(([field, value]) => entry[field] === value))
    .map(({ at }) => Date.parse(at) || 0)
    .sort((one, other) => other - one)
}

const ownTimes = async (roomId: string, deed: Deed, options?: HttpOptions) =>
  timesOf(await roomManageApi.audit(roomId, options), deed, useAuthStore.getState().userId ?? '')

/**
 * Finds out whether this person's own write has arrived, and not a colleague's: whatever the team does
 * leaves a line in the room's history. Only what would do harm twice waits until that can be read.
 */
export const seenInHistory = (roomId: string, deed: Deed, second?: Write<unknown>['second']) => ({
  carries: deed as unknown,
  async known(): Promise<number> {
    if (second === 'harm') return (await ownTimes(roomId, deed))[0] ?? 0
    const times = ownTimes(roomId, deed, { timeoutMs: HISTORY_WITHIN_MS })
    return times.then(([last = 0]) => last).catch(() => UNREAD)
  },
  async find(before: number): Promise<boolean> {
    if (before === UNREAD) throw new Error('Nobody knows what the history held before')
    return ((await ownTimes(roomId, deed))[0] ?? 0) > before
  },
})

/** Whether the deed was done twice since `before`, the last time that was known when it was sent. */
export const isDoubled = (times: readonly number[], before: number) => (times[1] ?? 0) > before

export const wasDoubled = async (roomId: string, deed: Deed, before: number) =>
  isDoubled(await ownTimes(roomId, deed), before)
