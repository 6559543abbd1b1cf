import { madeFrom, wasRefused } from '#core/http/failure.ts'
import type { Write } from '#core/writes/create-writes.ts'
import { fromIsoDay } from '#ui/time/calendar.ts'
import type { NodeTool } from '../../api/records.ts'
import { type Assignment, CareLevelReadOnlyError } from '../../care-plan/practitioner-plan.ts'
import type { CarePlanItem } from '../../care-plan/records.ts'
import { eventIdOf } from '../writes.ts'

export const maxAssignInstructions = 2000

const sessionProtocolTool = (nodeKey: string) => `${nodeKey}.session_protocol`

/** The structure of a session is the practitioner's own, and no task for a family. */
export function splitSessionProtocol(tools: readonly NodeTool[], nodeKey: string) {
  const protocol = tools.find(({ id }) => id === sessionProtocolTool(nodeKey))
  return { assignable: tools.filter((tool) => tool !== protocol), protocol }
}

/** The last instant of a day where the device is; null for what is no day. */
function endOfDayIso(isoDay: string): string | null {
  const day = fromIsoDay(isoDay)
  return day && new Date(day.setHours(23, 59, 59, 999)).toISOString()
}

export interface AssignForm {
  toolIds: string[]
  deadline: string
  text: string
}

interface Failed {
  tool: NodeTool
  failure: unknown
}

/** The family has not got all of the tasks. */
export class NotGivenError extends Error {
  override name = 'NotGivenError'
  readonly given: number
  readonly titles: string[]
  readonly isReadOnly: boolean

  constructor(given: number, failed: readonly Failed[]) {
    super(`${failed.length} tasks were not given`)
    this.given = given
    this.titles = failed.map(({ tool }) => tool.title)
    this.isReadOnly = failed.some(({ failure }) => failure instanceof CareLevelReadOnlyError)
  }
}

interface CarePlan {
  assign(childRef: string, assignment: Assignment, eventId: string): Promise<CarePlanItem>
  list(childRef: string): Promise<CarePlanItem[]>
}

const instantOf = (text?: string | null) => (text ? Date.parse(text) : null)

/**
 * One task for each tool, all at once. What has arrived is no longer carried: `onLeft` hears which tools
 * are left, and only these may be sent again.
 */
export function givingTasks(
  plan: CarePlan,
  childRef: string,
  nodeKey: string,
  tools: readonly NodeTool[],
  form: AssignForm,
  onLeft: (toolIds: string[]) => void,
): Write<number, string[], AssignForm> {
  const carries = { ...form }
  const dueAt = endOfDayIso(form.deadline)
  const instructions = form.text.trim().slice(0, maxAssignInstructions)
  const shared = { ...(dueAt && { dueAt }), ...(instructions && { instructions }) }
  const left = () => tools.filter(({ id }) => carries.toolIds.includes(id))

  function leave(still: readonly NodeTool[]): void {
    carries.toolIds = still.map(({ id }) => id)
    onLeft(carries.toolIds)
  }

  return {
    carries,
    second: 'double',
    known: async () => (await plan.list(childRef)).map(({ id }) => id),

    async send(writeId) {
      const sent = left()
      const outcomes = await Promise.all(
        sent.map((tool) => {
          const task = { nodeKey, toolId: tool.id, title: tool.title, ...shared }
          const eventId = `${eventIdOf(writeId)}-${encodeURIComponent(tool.id)}`
          return plan.assign(childRef, task, eventId).then(
            () => null,
            (failure: unknown): Failed => ({ tool, failure }),
          )
        }),
      )
      const failed = outcomes.filter((outcome) => outcome !== null)
      if (failed.length === 0) return sent.length
      leave(failed.map(({ tool }) => tool))
      // One without an answer has to be looked for, whatever became of the others.
      const telling = failed.find(({ failure }) => !wasRefused(failure)) ?? failed[0]
      throw madeFrom(telling?.failure, new NotGivenError(sent.length - failed.length, failed))
    },

    async find({ known, beyond }) {
      const made = (await plan.list(childRef)).filter(
        (item) =>
          !known.includes(item.id) &&
          (item.instructions ?? '') === instructions &&
          instantOf(item.dueAt) === instantOf(dueAt),
      )
      const isMade = ({ id }: NodeTool) =>
        made.filter(({ toolId }) => toolId === id).length > beyond
      const looked = left()
      if (looked.every(isMade)) return looked.length
      if (looked.some(isMade)) leave(looked.filter((tool) => !isMade(tool)))
      return null
    },
  }
}
