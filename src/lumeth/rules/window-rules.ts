import { nonBlankTextOrNull, oneOf } from '#lib/readers.ts'
import type { CareSide, CareWindow, CareWindowStatus, MedicationStatus } from '../api/records.ts'

/** Mostly the service says who is on which side; if not, whoever is not the host is the family. */
export const sideOf = (
  window: Pick<CareWindow, 'role' | 'hostUid'>,
  userId: string | null,
): CareSide => window.role ?? (window.hostUid === userId ? 'host' : 'seeker')

/** The child is about to come, or is there. */
export const isActiveWindow = (status: CareWindowStatus): boolean =>
  status === 'confirmed' || status === 'in_progress'

export type HandoverStep = 'none' | 'report' | 'confirm' | 'waiting' | 'attested' | 'unconfirmed'

export function handoverStep(
  { status, handover }: Pick<CareWindow, 'status' | 'handover'>,
  role: CareSide,
): HandoverStep {
  const isActive = isActiveWindow(status)
  if (!handover.arrivalReportedAt) return role === 'seeker' && isActive ? 'report' : 'none'
  if (handover.arrivalConfirmedAt) return 'attested'
  if (role === 'host' && isActive) return 'confirm'
  if (handover.arrivalUnconfirmed) return 'unconfirmed'
  return isActive ? 'waiting' : 'none'
}

const STATUS_TONES = {
  requested: 'neutral',
  accepted: 'neutral',
  awaiting_payment: 'neutral',
  confirmed: 'sage',
  in_progress: 'info',
  completed_pending: 'neutral',
  completed: 'muted',
  declined: 'muted',
  cancelled: 'muted',
  refunded: 'neutral',
  disputed: 'warning',
} as const

export const windowStatusTone = (status: CareWindowStatus) => STATUS_TONES[status]

/** An empty list alone never reads as "takes none": a host would rely on that. */
export function medicationState(
  card: { medicationStatus?: unknown; medicationStatusAt?: unknown },
  entries: number,
): { status: MedicationStatus; at: string | null } {
  const status =
    oneOf(['listed', 'none_declared', 'unknown', 'unshared'], card.medicationStatus) ??
    (entries > 0 ? 'listed' : 'unknown')
  return {
    status,
    at: status === 'none_declared' ? nonBlankTextOrNull(card.medicationStatusAt) : null,
  }
}
