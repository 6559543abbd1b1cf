// Reads that only add to a screen: without their answer it still works, so they never fail.

import { defaultTriageMax, type NodeState } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import type { CarePlanItem } from '../care-plan/records.ts'

/** The branches whose starting questions still wait. */
export function pendingTriageBranches(
  profileId: string,
  branch?: string | null,
): Promise<Set<string>> {
  return skillsApi.triageNext(profileId, defaultTriageMax, branch).then(
    ({ pending }) => new Set(pending),
    () => new Set(),
  )
}

/** "ask": the family is asked whether the child has learned the step; "therapist": a therapist confirms it. */
export type CareTaskFollowUp =
  { kind: 'saved' } | { kind: 'ask'; step: string; nodeKey: string } | { kind: 'therapist' }

/** What a task's card says once the task is done. */
export async function careTaskFollowUp(
  { nodeKey, title }: Pick<CarePlanItem, 'nodeKey' | 'title'>,
  state: Pick<NodeState, 'status' | 'title'> | null | undefined,
  isAssignerGone: boolean,
): Promise<CareTaskFollowUp> {
  if (!nodeKey || state?.status === 'achieved') return { kind: 'saved' }
  const node = await skillsApi.node(nodeKey).catch(() => null)
  if (node?.confirm.includes('guardian')) {
    return { kind: 'ask', step: node.title || state?.title || title, nodeKey }
  }
  return { kind: !node || isAssignerGone ? 'saved' : 'therapist' }
}
