import type { BranchOverview, NodeState } from '../api/records.ts'

/** The groups in the order of the map; a key names its heading under `growth.groups`. */
const branchGroups = [
  {
    key: 'language',
    branches: [
      'communication_foundations',
      'receptive_language',
      'expressive_language',
      'pragmatics_conversation',
    ],
  },
  { key: 'play', branches: ['play_social_participation', 'sensory_regulation'] },
  { key: 'body', branches: ['motor', 'fine_motor'] },
  { key: 'mind', branches: ['cognition_executive'] },
  { key: 'living', branches: ['eating_mealtime', 'dressing_hygiene', 'home_community_living'] },
  {
    key: 'growingUp',
    branches: ['work_readiness', 'self_advocacy_identity', 'relationships_safety'],
  },
] as const

export type BranchGroupKey = (typeof branchGroups)[number]['key']

/** A branch that is new to the service is in no group: it goes into the last, or the map would lack it. */
const groupOf = (branch: string): BranchGroupKey =>
  branchGroups.find(({ branches }) => branches.some((key) => key === branch))?.key ?? 'growingUp'

export function groupBranches<Branch extends { branch: string }>(
  branches: readonly Branch[],
): { key: BranchGroupKey; branches: Branch[] }[] {
  return branchGroups
    .map(({ key }) => ({ key, branches: branches.filter(({ branch }) => groupOf(branch) === key) }))
    .filter((group) => group.branches.length > 0)
}

/** Whether every step belongs to later years. */
export const allStepsNotDue = ({ stepCount, notDue }: BranchOverview) =>
  stepCount > 0 && notDue >= stepCount

export const isUnaskedBranch = (branch: BranchOverview) =>
  !branch.started && branch.stepCount > 0 && !allStepsNotDue(branch)

export type BranchProgress = Pick<BranchOverview, 'branch' | 'seen' | 'achieved'>

/** The steps that the family has seen and nobody has confirmed yet. */
export const reportedOnlyCount = ({ seen, achieved }: BranchProgress) =>
  Math.max(0, seen - achieved)

export const isBranchAllSeen = (branch: BranchOverview) =>
  branch.started &&
  !branch.searching &&
  branch.nextNode === null &&
  branch.seen > 0 &&
  reportedOnlyCount(branch) === 0

/** Whether nothing is left to learn, not for later years either. */
export const isBranchClosed = (branch: BranchOverview) =>
  isBranchAllSeen(branch) && branch.notDue === 0

export const awaitsAnswers = (branch: BranchOverview, pending: ReadonlySet<string>) =>
  branch.started && pending.has(branch.branch)

/** The confirmed steps of one branch, by who confirmed them. */
export interface ConfirmationCounts {
  /** By the practitioner who is looking. */
  mine: number
  practitioner: number
  family: number
  other: number
}

export function confirmationCounts(
  nodes: readonly NodeState[] | null | undefined,
  branch: BranchProgress,
  mine?: ReadonlySet<string>,
): ConfirmationCounts {
  const counts = { mine: 0, practitioner: 0, family: 0, other: nodes ? 0 : branch.achieved }
  for (const node of nodes ?? []) {
    if (node.branch !== branch.branch || node.status !== 'achieved') continue
    const role = node.confirmedRole
    if (role === 'practitioner') counts[mine?.has(node.key) ? 'mine' : 'practitioner']++
    else counts[role === 'guardian' || role === 'self' ? 'family' : 'other']++
  }
  return counts
}
