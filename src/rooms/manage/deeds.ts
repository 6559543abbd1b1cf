import { useAuthStore } from '#core/session/page-session.ts'
import type { Sought } from '#core/writes/write.ts'
import { roomManageApi } from './api.ts'
import type { AuditEntry } from './records.ts'
import type { AUDIT_ACTION_KEYS } from './tables.ts'

export interface Deed {
  action: keyof typeof AUDIT_ACTION_KEYS
  targetUid: string
  reasonId?: string
}

/** When `byUid` has done just this deed, the newest first. */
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
 * How a write finds what it has added: whatever the team does leaves a line in the room's history. It takes no
 * colleague's deed for this person's own.
 */
export const ownDeed = (roomId: string, deed: Deed) => ({
  known: async () => (await ownTimes(roomId, deed))[0] ?? 0,
  find: async ({ known, beyond }: Pick<Sought<number>, 'known' | 'beyond'>) =>
    (await ownTimes(roomId, deed)).filter((time) => time > known).length > beyond,
})
