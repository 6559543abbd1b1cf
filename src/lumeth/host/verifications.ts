/*
 * Names the document kinds and sums up a host's verifications of one kind.
 */
import type { HostVerification } from '../api/records.ts'

export const IDENTITY_DOCUMENTS = ['national_id', 'selfie', 'police_clearance'] as const

export type HostDocument = (typeof IDENTITY_DOCUMENTS)[number] | 'credential'

/** What waits for staff, and what they have decided last. */
export function standingOf(all: HostVerification[], kind: HostVerification['kind']) {
  const own = all.filter((one) => one.kind === kind)
  // An undecided record compares as an empty text, before any date, so it is the latest only if
  // none is decided. On a tie the earlier in the list stays.
  return {
    pending: own.find(({ state }) => state === 'pending') ?? null,
    latest: own.reduce<HostVerification | null>(
      (best, one) => (best && (best.decidedAt ?? '') >= (one.decidedAt ?? '') ? best : one),
      null,
    ),
  }
}
