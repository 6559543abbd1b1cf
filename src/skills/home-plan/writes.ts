import { samePersonCheck } from '#core/session/same-person.ts'
import type { AssessmentResult, PlanPractice } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import { carePlanItems } from '../care-plan/plan-api.ts'
import { writeOrFind } from '../care-plan/write-or-find.ts'
import { isSeenStatus } from '../growth/status.ts'

/** Of a write that was found afterwards no entry is known, so it offers no "Undo". */
const FOUND: AssessmentResult = { summary: '', familySummary: '', seq: null, status: null }

/** `isRepeat`: the try before failed, and may have arrived while nothing could be read either. */
export async function logPick(profileId: string, pick: PlanPractice, isRepeat: boolean) {
  const isSamePerson = samePersonCheck()
  const find = async () =>
    (await skillsApi.plan(profileId)).some(({ id, doneToday }) => id === pick.id && doneToday)
      ? FOUND
      : undefined
  if (isRepeat && ((await find()) || !isSamePerson())) return FOUND
  return writeOrFind(() => skillsApi.logPractice(profileId, pick), find)
}

export const reportLearned = (profileId: string, nodeKey: string) =>
  writeOrFind(
    () => skillsApi.reportSeen(profileId, nodeKey),
    async () => {
      const { nodes } = await skillsApi.state(profileId)
      const isSeen = nodes.some(({ key, status }) => key === nodeKey && isSeenStatus(status))
      return isSeen ? FOUND : undefined
    },
  )

export const completeTask = (personId: string, taskId: string, note: string) =>
  writeOrFind(
    () => carePlanItems.complete(personId, taskId, note),
    async () =>
      (await carePlanItems.list(personId)).find(
        ({ id, status, completion }) => id === taskId && (status === 'done' || completion),
      ),
  )
