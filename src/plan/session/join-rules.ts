import { joinPathId } from '#lib/path-segment.ts'
import { PlanDescriptorError, PlanRefusedError } from '../api/errors.ts'
import type { AgendaStep } from '../api/records.ts'

/** The service opens a session this long before its start. */
export const JOIN_WINDOW_MS = 15 * 60_000

export type JoinState = 'hidden' | 'open' | 'before_window' | 'no_destination'
export type JoinProblem = 'not_open' | 'gone' | 'unavailable' | 'descriptor'

/** What the planner tells the hosted session's page, which has only the step's id otherwise. */
export interface HostedSessionState {
  title: string
  centerName: string
}

export const hostedSessionPath = (stepId: string) =>
  `${joinPathId('/planner/sessions', stepId)}/live`

const JOINABLE: readonly AgendaStep['status'][] = ['upcoming', 'starting_soon', 'in_progress']

const isJoinVisible = ({ meta, status }: AgendaStep, live: boolean) =>
  live && meta.mode === 'online' && JOINABLE.includes(status)

export function joinStateOf(item: AgendaStep, live: boolean, now: number): JoinState {
  if (!isJoinVisible(item, live)) return 'hidden'
  if (item.joinAvailable) return 'open'
  const opensAt = Date.parse(item.schedule?.startsAt ?? '') - JOIN_WINDOW_MS
  return item.status === 'upcoming' && now < opensAt ? 'before_window' : 'no_destination'
}

/** `refresh`: the plan that is shown has turned out to be old. */
export function joinProblemOf(failure: unknown): { problem: JoinProblem; refresh: boolean } {
  if (failure instanceof PlanRefusedError) {
    return { problem: failure.status === 409 ? 'not_open' : 'gone', refresh: true }
  }
  const problem = failure instanceof PlanDescriptorError ? 'descriptor' : 'unavailable'
  return { problem, refresh: false }
}
