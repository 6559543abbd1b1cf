import type { NodeState, SkillsOverview } from '../api/records.ts'
import { skillsApi } from '../api/skills-api.ts'
import { pendingTriageBranches } from '../growth/side-reads.ts'

/** Where a child stands. */
export interface Standing {
  overview: SkillsOverview
  nodes: NodeState[]
  /** The branches whose questions wait. */
  pending: ReadonlySet<string>
}

/** Reads where a child stands: with the steps and the open questions of one branch, or of all. */
export async function readStanding(profileId: string, branch?: string): Promise<Standing> {
  const outline = skillsApi.overview(profileId)
  const steps = skillsApi.state(profileId, { branch }).catch(async (failure: unknown) => {
    // The steps of a branch that is not shown to this reader are refused: no further try helps.
    if (!branch || (await outline).branches.some((shown) => shown.branch === branch)) throw failure
    return { nodes: [] }
  })
  const [overview, { nodes }, pending] = await Promise.all([
    outline,
    steps,
    pendingTriageBranches(profileId, branch),
  ])
  return { overview, nodes, pending }
}
