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

/** The family has not got all of the tasks. */
export class NotGivenError extends Error {
  override name = 'NotGivenError'
  readonly isReadOnly: boolean
  private readonly asked: readonly NodeTool[]
  private readonly form: AssignForm

  /** `form` holds the tools that are left: a later look may still find one of them given. */
  constructor(asked: readonly NodeTool[], form: AssignForm, isReadOnly: boolean) {
    super('Not all tasks were given')
    this.asked = asked
    this.form = form
    this.isReadOnly = isReadOnly
  }

  get titles(): string[] {
    return this.asked.filter(({ id }) => this.form.toolIds.includes(id)).map(({ title }) => title)
  }

  get given(): number {
    return this.asked.length - this.titles.length
  }
}

interface CarePlan {
  assign(childRef: string, assignment: Assignment, eventId: string): Promise<CarePlanItem>
  list(childRef: string): Promise<CarePlanItem[]>
}

const instantOf = (text?: string | null) => (text ? Date.parse(text) : null)

/**
 * One task for each of the form's tools, all at once. What has arrived is no longer carried, and `onGiven`
 * takes it out of the form: only the others may be sent again.
 */
export function givingTasks(
  plan: CarePlan,
  childRef: string,
  nodeKey: string,
  tools: readonly NodeTool[],
  form: AssignForm,
  onGiven: (toolIds: string[]) => void,
): Write<number, string[], AssignForm> {
  const carries = { ...form }
  const dueAt = endOfDayIso(form.deadline)
  const instructions = form.text.trim().slice(0, maxAssignInstructions)
  const shared = { ...(dueAt && { dueAt }), ...(instructions && { instructions }) }
  const asked = tools.filter(({ id }) => form.toolIds.includes(id))

  function takeOut(given: string[]): void {
    carries.toolIds = carries.toolIds.filter((id) => !given.includes(id))
    onGiven(given)
  }

  return {
    carries,
    second: 'double',
    known: async () => (await plan.list(childRef)).map(({ id }) => id),

    async send(writeId) {
      const failures = new Map<string, unknown>()
      await Promise.all(
        asked.map(({ id: toolId, title }) => {
          const eventId = `${eventIdOf(writeId)}-${encodeURIComponent(toolId)}`
          return plan
            .assign(childRef, { nodeKey, toolId, title, ...shared }, eventId)
            .catch((failure) => void failures.set(toolId, failure))
        }),
      )
      if (failures.size === 0) return asked.length
      takeOut(carries.toolIds.filter((id) => !failures.has(id)))
      const all = [...failures.values()]
      const isReadOnly = all.some((failure) => failure instanceof CareLevelReadOnlyError)
      // One without an answer has to be looked for, whatever became of the others.
      const telling = all.find((failure) => !wasRefused(failure)) ?? all[0]
      throw madeFrom(telling, new NotGivenError(asked, carries, isReadOnly))
    },

    async find({ known, beyond }) {
      const made = (await plan.list(childRef)).filter(
        (item) =>
          !known.includes(item.id) &&
          (item.instructions ?? '') === instructions &&
          instantOf(item.dueAt) === instantOf(dueAt),
      )
      const isMade = (id: string) => made.filter(({ toolId }) => toolId === id).length > beyond
      const found = carries.toolIds.filter(isMade)
      if (found.length === carries.toolIds.length) return asked.length
      if (found.length > 0) takeOut(found)
      return null
    },
  }
}
