import { type Attempt, checkedWrite, foundEntry, type Outcome } from '../api/checked-write.ts'
import type { AssessmentResult, NodeStatus, PlanPractice } from '../api/records.ts'
import type { SkillsClient } from '../api/skills-client.ts'
import { isSeenStatus } from '../growth/status.ts'

/** "partly": some of the step's practices have left the plan, and others have not. */
export type PlanOutcome = Outcome<PlanPractice[]> | { kind: 'partly'; failure: unknown }

/** All that is written about one step of one child. */
export function stepWrites(
  api: SkillsClient,
  { profileId, branch, nodeKey }: { profileId: string; branch?: string; nodeKey: string },
) {
  const planEntries = async () =>
    (await api.plan(profileId)).filter((entry) => entry.nodeKey === nodeKey)

  const findStatus = (isMeant: (status: NodeStatus) => boolean) => async () => {
    const { nodes } = await api.state(profileId, { branch })
    const status = nodes.find(({ key }) => key === nodeKey)?.status
    return status && isMeant(status) ? foundEntry(status) : null
  }

  return {
    reportSeen: (attempt: Attempt): Promise<Outcome<AssessmentResult>> =>
      checkedWrite(attempt, () => api.reportSeen(profileId, nodeKey), findStatus(isSeenStatus)),

    confirm: (attempt: Attempt): Promise<Outcome<AssessmentResult>> =>
      checkedWrite(
        attempt,
        () => api.confirmStep(profileId, nodeKey),
        findStatus((status) => status === 'achieved'),
      ),

    addToPlan: (attempt: Attempt, practiceKey: string): Promise<PlanOutcome> =>
      checkedWrite(
        attempt,
        async () => {
          const added = await api.addToPlan(profileId, { nodeKey, practiceKey })
          return added.id ? [added] : planEntries()
        },
        async () => {
          const entries = await planEntries()
          return entries.length > 0 ? entries : null
        },
      ),

    async removeFromPlan(attempt: Attempt, shown: readonly PlanPractice[]): Promise<PlanOutcome> {
      let left = shown
      let hasEndedOne = false
      const outcome = await checkedWrite<PlanPractice[]>(
        attempt,
        async () => {
          for (const { id } of left) {
            if (!attempt.isSamePerson()) break
            await api.endPlan(profileId, id)
            hasEndedOne = true
          }
          return []
        },
        async () => {
          left = await planEntries()
          return left.length === 0 ? [] : null
        },
        // Also refused is what the other parent has just taken out.
        () => true,
      )
      const isPartly = outcome.kind === 'failed' && (hasEndedOne || left.length < shown.length)
      return isPartly ? { ...outcome, kind: 'partly' } : outcome
    },
  }
}

/** A note without an answer is looked for among the entries after `sentAfter`. */
export function addNoteOnce(
  api: SkillsClient,
  attempt: Attempt,
  profileId: string,
  { nodeKey, text }: { nodeKey: string; text: string },
  sentAfter: number,
): Promise<Outcome<unknown>> {
  return checkedWrite<unknown>(
    attempt,
    () => api.addNote(profileId, { nodeKey, text }),
    async () =>
      (await api.timeline(profileId, nodeKey)).find(
        ({ seq, note, retractable }) => seq > sentAfter && retractable && note === text,
      ) ?? null,
  )
}
