import { DAY_MS } from '#ui/time/format.ts'
import type { CareSide, CareVerb, CareWindow, CareWindowStatus } from '../api/records.ts'

export type CareAction = CareVerb | 'pay' | 'rate'

export function allowedCareActions(status: CareWindowStatus, side: CareSide): CareAction[] {
  switch (status) {
    case 'requested':
      return side === 'host' ? ['accept', 'decline'] : ['cancel']
    case 'accepted':
    case 'awaiting_payment':
      return side === 'seeker' ? ['pay', 'cancel'] : ['cancel']
    case 'confirmed':
      return ['cancel']
    case 'in_progress':
      return ['complete']
    case 'completed_pending':
      return ['complete', 'confirm']
    case 'completed':
      return ['rate']
    default:
      return []
  }
}

/** The host has said yes, and the hours are not over. */
export const isAgreed = (status: CareWindowStatus): boolean =>
  ['accepted', 'awaiting_payment', 'confirmed', 'in_progress'].includes(status)

export const hasMarkedDone = (
  { completedBy }: Pick<CareWindow, 'completedBy'>,
  userId: string | null,
): boolean => userId !== null && completedBy.includes(userId)

/** Whether a window shows what this action would have made of it. */
export function showsAction(
  window: Pick<CareWindow, 'status' | 'completedBy'>,
  verb: CareVerb,
  userId: string | null,
): boolean {
  const { status } = window
  if (verb === 'accept') return isAgreed(status)
  if (verb === 'decline') return status === 'declined'
  if (verb === 'cancel') return status === 'cancelled' || status === 'refunded'
  return status === 'completed' || hasMarkedDone(window, userId)
}

export const PROBLEM_REASONS = {
  host: ['not_collected', 'no_contact_seeker', 'wellbeing', 'other'],
  seeker: ['running_late', 'no_contact_host', 'wellbeing', 'other'],
} as const

const PROBLEM_REPORT_WINDOW_MS = 7 * DAY_MS

export function canReportProblem(
  { status, endsAt }: Pick<CareWindow, 'status' | 'endsAt'>,
  now: number,
): boolean {
  return (
    ['confirmed', 'in_progress', 'completed_pending', 'completed', 'disputed'].includes(status) &&
    now <= Date.parse(endsAt) + PROBLEM_REPORT_WINDOW_MS
  )
}
