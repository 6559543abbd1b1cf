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

/** Of all branches, or with the steps of one only. */
export async function readStanding(profileId: string, branch?: string): Promise<Standing> {
  const [overview, { nodes }, pending] = await Promise.all([
    skillsApi.overview(profileId),
    skillsApi.state(profileId, { branch }),
    pendingTriageBranches(profileId, branch),
  ])
  return { overview, nodes, pending }
}
