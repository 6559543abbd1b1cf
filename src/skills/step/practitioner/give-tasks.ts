import { type Assignment, CareLevelReadOnlyError } from '#care/practitioner-care-plan.ts'
import { fromIsoDay } from '#ui/time/calendar.ts'
import { type Attempt, checkedWrite } from '../../api/checked-write.ts'
import { isRetryableSkillsError } from '../../api/errors.ts'
import type { NodeTool } from '../../api/records.ts'
import type { CarePlanItem } from '../../care-plan/records.ts'

export const maxAssignInstructions = 2000

const sessionProtocolTool = (nodeKey: string) => `${nodeKey}.session_protocol`

/** The structure of a session is the practitioner's own, and no task for a family. */
export function splitSessionProtocol(tools: readonly NodeTool[], nodeKey: string) {
  const protocol = tools.find(({ id }) => id === sessionProtocolTool(nodeKey))
  return { assignable: tools.filter((tool) => tool !== protocol), protocol }
}

/** The last instant of a day where the device is; null for what is no day. */
export function endOfDayIso(isoDay: string): string | null {
  const day = fromIsoDay(isoDay)
  return day && new Date(day.setHours(23, 59, 59, 999)).toISOString()
}

type Assign = (childRef: string, assignment: Assignment) => Promise<CarePlanItem>

/** A task may or may not have reached the family. */
class UnsureError extends Error {
  override name = 'UnsureError'
}

/**
 * The service takes every call for a new task. So one without an answer is looked for among the
 * child's tasks, but for those that were `known` before it was first sent.
 */
export function assignOnce(
  plan: { assign: Assign; list(childRef: string): Promise<CarePlanItem[]> },
  attempt: Attempt,
  known: readonly string[] | null,
): Assign {
  const instantOf = (text?: string | null) => (text ? Date.parse(text) : null)
  return async (childRef, assignment) => {
    const isIt = (item: CarePlanItem) =>
      (known ? !known.includes(item.id) : item.status === 'open') &&
      item.toolId === assignment.toolId &&
      (item.instructions ?? '') === (assignment.instructions ?? '').trim() &&
      instantOf(item.dueAt) === instantOf(assignment.dueAt)
    const outcome = await checkedWrite(
      attempt,
      () => plan.assign(childRef, assignment),
      async () => (await plan.list(childRef)).find(isIt) ?? null,
      (failure) => !(failure instanceof CareLevelReadOnlyError) && isRetryableSkillsError(failure),
    )
    if (outcome.kind === 'saved') return outcome.result
    throw outcome.kind === 'unsure' ? new UnsureError() : outcome.failure
  }
}

interface GivenTasks {
  given: { tool: NodeTool; item: CarePlanItem }[]
  failed: { tool: NodeTool; error: unknown }[]
}

/** One task for each tool, all at once. Never fails as a whole. */
export async function giveTasks(
  assign: Assign,
  childRef: string,
  nodeKey: string,
  tools: readonly NodeTool[],
  dueAt: string | null,
  instructions: string | null,
): Promise<GivenTasks> {
  const text = (instructions ?? '').trim().slice(0, maxAssignInstructions)
  const shared = { ...(dueAt && { dueAt }), ...(text && { instructions: text }) }
  const outcomes = await Promise.all(
    tools.map((tool) =>
      assign(childRef, { nodeKey, toolId: tool.id, title: tool.title, ...shared }).then(
        (item) => ({ tool, item }),
        (error: unknown) => ({ tool, error }),
      ),
    ),
  )
  return {
    given: outcomes.filter((outcome) => 'item' in outcome),
    failed: outcomes.filter((outcome) => 'error' in outcome),
  }
}

export type AssignProblem =
  { kind: 'readOnly' | 'unsure' | 'failed' } | { kind: 'partial'; given: number; titles: string[] }

export function assignProblemOf({ given, failed }: GivenTasks): AssignProblem | null {
  if (failed.length === 0) return null
  if (failed.some(({ error }) => error instanceof CareLevelReadOnlyError))
    return { kind: 'readOnly' }
  if (failed.some(({ error }) => error instanceof UnsureError)) return { kind: 'unsure' }
  if (given.length === 0) return { kind: 'failed' }
  return { kind: 'partial', given: given.length, titles: failed.map(({ tool }) => tool.title) }
}
