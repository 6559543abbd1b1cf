import type { CareHistoryEntry } from '../api/records.ts'

export function historyHandoverState({
  status,
  arrivalReportedAt,
  arrivalConfirmedAt,
}: Pick<CareHistoryEntry, 'status' | 'arrivalReportedAt' | 'arrivalConfirmedAt'>) {
  if (!['in_progress', 'completed_pending', 'completed', 'disputed'].includes(status))
    return 'no_care'
  if (!arrivalReportedAt) return 'unrecorded'
  return arrivalConfirmedAt ? 'attested' : 'unconfirmed'
}

const startOf = ({ startsAt }: CareHistoryEntry) => Date.parse(startsAt) || 0

export const latestFirst = (entries: CareHistoryEntry[]) =>
  [...entries].sort((a, b) => startOf(b) - startOf(a))
