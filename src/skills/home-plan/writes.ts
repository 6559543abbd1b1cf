import type { Write } from '#core/writes/create-writes.ts'
import { toIsoDay } from '#ui/time/calendar.ts'
import type { AssessmentResult, PlanPractice } from '../api/records.ts'
import type { SkillsClient } from '../api/skills-client.ts'
import type { CarePlanItem } from '../care-plan/records.ts'
import { eventIdOf, isOwnSince } from '../step/writes.ts'

export const practiceSubject = ({ id }: Pick<PlanPractice, 'id'>) => `practice ${id}`

/** `lastEventAt`: that of the practice's step, as it was read together with the practice. */
export const loggingPractice = (
  api: SkillsClient,
  profileId: string,
  practice: PlanPractice,
  lastEventAt: string | null,
): Write<AssessmentResult> => ({
  // The day, since the same practice done tomorrow is another write.
  carries: toIsoDay(new Date()),
  second: 'nothing',
  send: (id) => api.logPractice(profileId, practice, eventIdOf(id)),
  async find() {
    // The other parent may have done it today as well.
    const [entries, plan] = await Promise.all([
      api.timeline(profileId, practice.nodeKey),
      api.plan(profileId),
    ])
    // Since midnight, it may be yesterday's.
    const isDone = plan.some(
      ({ id, doneToday, lastDoneAt }) =>
        id === practice.id && (doneToday || lastDoneAt !== practice.lastDoneAt),
    )
    const own = entries.find((entry) =>
      [lastEventAt, practice.lastDoneAt].every((before) => isOwnSince(before, entry)),
    )
    return isDone && own ? { ...own, summary: '', status: null } : null
  },
})

interface CarePlan {
  list(personId: string): Promise<CarePlanItem[]>
  complete(
    personId: string,
    taskId: string,
    note: string,
    eventId: string,
  ): Promise<CarePlanItem | null>
}

/** A task is done once: with another note, somebody else was quicker. */
export function completingTask(
  plan: CarePlan,
  personId: string,
  taskId: string,
  note: string,
): Write<CarePlanItem, void, string> {
  async function find() {
    const item = (await plan.list(personId)).find(({ id }) => id === taskId)
    return item?.status === 'done' ? item : null
  }
  return {
    carries: note,
    second: 'nothing',
    async send(id) {
      const item = (await plan.complete(personId, taskId, note, eventIdOf(id))) ?? (await find())
      if (!item) throw new Error('plan: nobody says how the task stands')
      return item
    },
    find,
  }
}
