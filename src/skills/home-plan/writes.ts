import { type Attempt, checkedWrite, foundEntry } from '../api/checked-write.ts'
import type { PlanPractice } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import { carePlanItems } from '../care-plan/plan-api.ts'

export const logPick = (attempt: Attempt, profileId: string, pick: PlanPractice) =>
  checkedWrite(
    attempt,
    () => skillsApi.logPractice(profileId, pick),
    async () =>
      (await skillsApi.plan(profileId)).some(({ id, doneToday }) => id === pick.id && doneToday)
        ? foundEntry()
        : null,
  )

export const completeTask = (attempt: Attempt, personId: string, taskId: string, note: string) =>
  checkedWrite(
    attempt,
    () => carePlanItems.complete(personId, taskId, note),
    async () =>
      (await carePlanItems.list(personId)).find(
        ({ id, status, completion }) => id === taskId && (status === 'done' || completion),
      ) ?? null,
  )
