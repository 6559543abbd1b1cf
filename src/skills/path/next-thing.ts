import type { BranchOverview, NextStep, TodayPlan } from '../api/records.ts'
import { awaitsAnswers } from '../growth/branches.ts'

export type NextThing =
  | { kind: 'step'; step: NextStep }
  /** "oneMore": a question of this branch waits; "searching": the child's place on it is unclear. */
  | { kind: 'oneMore' | 'searching'; branch: string; title: string }

/** The one thing that Today puts first. A step that can be practised goes before any question. */
export function nextThing(
  { nextSteps, practices }: Pick<TodayPlan, 'nextSteps' | 'practices'>,
  branches: readonly BranchOverview[],
  pending: ReadonlySet<string>,
): NextThing | null {
  const searching = branches.filter((branch) => branch.searching)
  const awaits = (key: string) =>
    branches.some((branch) => branch.branch === key && awaitsAnswers(branch, pending))
  const prefer = (steps: NextStep[]) =>
    steps.find((step) => practices.some(({ branchKey }) => branchKey === step.branchKey)) ??
    steps[0]

  const candidates = nextSteps.filter(
    ({ branchKey }) => !searching.some(({ branch }) => branch === branchKey),
  )
  const step = prefer(candidates.filter(({ branchKey }) => !awaits(branchKey)))
  if (step) return { kind: 'step', step }
  const waiting = prefer(candidates)
  if (waiting) return { kind: 'oneMore', branch: waiting.branchKey, title: waiting.branchTitle }

  const unclear = searching.find(({ branch }) => awaits(branch)) ?? searching[0]
  if (!unclear) return null
  const { branch, title } = unclear
  return { kind: awaits(branch) ? 'oneMore' : 'searching', branch, title }
}
