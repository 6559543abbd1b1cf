import { isolated } from '#lib/direction-overrides.ts'
import type { BranchOverview, NodeState } from '#skills/api/records.ts'
import { awaitsAnswers } from '#skills/growth/branches.ts'
import type { GrowthText } from '#skills/growth/sentences.ts'
import { formatDayMonth } from '#ui/time/format.ts'

/** All that the list keeps of a child's growth path, which has hundreds of steps. */
export interface ClientDetails {
  /** The title of the first branch that waits for an answer. */
  openBranch: string | null
  /** The step on which something was recorded last. */
  latest: { title: string; at: string } | null
}

export function clientDetailsOf(
  branches: readonly BranchOverview[],
  nodes: readonly Pick<NodeState, 'title' | 'lastEventAt'>[],
  pending: ReadonlySet<string>,
): ClientDetails {
  const open = [...pending]
    .map((key) => branches.find(({ branch }) => branch === key))
    .find((branch) => branch && awaitsAnswers(branch, pending))
  let latest: ClientDetails['latest'] = null
  for (const { title, lastEventAt: at } of nodes) {
    if (at && (!latest || at > latest.at)) latest = { title, at }
  }
  return { openBranch: open?.title ?? null, latest }
}

export function clientActivityLine(
  t: GrowthText,
  language: string,
  displayName: string,
  { openBranch, latest }: ClientDetails,
): string {
  if (openBranch !== null) {
    return t('practitioner.clients.openQuestion', { branch: isolated(openBranch) })
  }
  const name = isolated(displayName)
  if (!latest) return t('practitioner.clients.nothingYet', { name })
  // Day and month stay on one line.
  const date = formatDayMonth(latest.at, language).replace(' ', '\u00a0')
  return t('practitioner.clients.latest', { name, title: isolated(latest.title), date })
}
