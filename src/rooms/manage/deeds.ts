import { useAuthStore } from '#core/session/page-session.ts'
import { roomManageApi } from './api.ts'
import type { AuditEntry } from './records.ts'
import type { AUDIT_ACTION_KEYS } from './tables.ts'

export interface Deed {
  action: keyof typeof AUDIT_ACTION_KEYS
  targetUid?: string
  reasonId?: string
}

/** A browser repeats a request as soon as it learns that the connection was cut. */
const ONE_MOMENT_MS = 20_000

/** When this person has done just that, the newest first. */
export function timesOf(history: readonly AuditEntry[], deed: Deed, byUid: string): number[] {
  const wanted = Object.entries({ ...deed, byUid }) as [keyof AuditEntry, string][]
  return history
    .filter((entry) => wanted.every(([field, value]) => entry[field] === value))
    .map(({ at }) => Date.parse(at) || 0)
    .sort((one, other) => other - one)
}

const ownTimes = async (roomId: string, deed: Deed) =>
  timesOf(await roomManageApi.audit(roomId), deed, useAuthStore.getState().userId ?? '')

/**
 * Finds out whether this person's own write has arrived, and not a colleague's: whatever the team does
 * leaves a line in the room's history.
 */
export const seenInHistory = (roomId: string, deed: Deed) => ({
  carries: deed as unknown,
  known: async () => (await ownTimes(roomId, deed))[0] ?? 0,
  find: async (before: number) => ((await ownTimes(roomId, deed))[0] ?? 0) > before,
})

export const isDoubled = ([last = 0, before = 0]: readonly number[]) =>
  before > 0 && last - before < ONE_MOMENT_MS

export const wasDoubled = async (roomId: string, deed: Deed) =>
  isDoubled(await ownTimes(roomId, deed))
