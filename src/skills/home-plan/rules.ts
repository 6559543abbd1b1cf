import { type PlanPractice, practiceToolId } from '../api/records.ts'
import type { CarePlanItem } from '../care-plan/records.ts'

/** How many tasks, and how many of the family's own picks, the screen of today shows. */
const compactPlanCount = 2

/** What was done yesterday, until the new day is read: nothing may look done that is still to do. */
export const onNewDay = (practices: PlanPractice[]): PlanPractice[] =>
  practices.map((practice) => ({ ...practice, doneToday: false }))

/** A task that was just completed keeps its place, or it would jump away under the finger. */
const staysOnTop = (task: CarePlanItem, completedHere: ReadonlySet<string>) =>
  task.status !== 'done' || completedHere.has(task.id)

const compare = <Value>(one: Value, other: Value) => Number(one > other) - Number(one < other)

export function orderCareTasks(
  tasks: readonly CarePlanItem[],
  completedHere: ReadonlySet<string>,
): CarePlanItem[] {
  const due = ({ dueAt }: CarePlanItem) => Date.parse(dueAt ?? '') || Infinity
  const doneAt = ({ completion }: CarePlanItem) => completion?.at ?? ''
  const upper = tasks.filter((task) => staysOnTop(task, completedHere))
  const lower = tasks.filter((task) => !staysOnTop(task, completedHere))
  return [
    ...upper.sort((one, other) => compare(due(one), due(other))),
    ...lower.sort((one, other) => compare(doneAt(other), doneAt(one))),
  ]
}

/** What the home plan shows. The task `usedId` stays, whatever a read brings: its sheet or camera may be open. */
export function homePlanOf(
  care: readonly CarePlanItem[],
  practices: readonly PlanPractice[],
  completedHere: ReadonlySet<string>,
  compact: boolean,
  usedId?: string,
) {
  const tasks = orderCareTasks(care, completedHere)
  const upper = tasks.filter((task) => staysOnTop(task, completedHere))
  // A practice that is also a task is shown once; nor does it spring up beside the task just done.
  const givenTools = new Set(upper.map(({ toolId }) => toolId).filter(Boolean))
  // A practice that stands there twice, as when both parents have added it at once, is shown once too.
  const toolIds = practices.map(practiceToolId)
  const picks = practices.filter((_, index) => {
    const toolId = toolIds[index] ?? null
    return toolId === null || (!givenTools.has(toolId) && toolIds.indexOf(toolId) === index)
  })
  const first = upper.slice(0, compactPlanCount)
  const shownTasks = tasks.filter((task) => !compact || first.includes(task) || task.id === usedId)
  const shownPicks = compact ? picks.slice(0, compactPlanCount) : picks
  const total = tasks.length + picks.length
  return {
    shownTasks,
    shownPicks,
    picks,
    total,
    isCut: shownTasks.length + shownPicks.length < total,
    /** The one task or pick whose button is filled. */
    primary:
      upper.find(({ id }) => !completedHere.has(id)) ?? picks.find(({ doneToday }) => !doneToday),
  }
}
