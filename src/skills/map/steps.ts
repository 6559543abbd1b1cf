import type { NodeState } from '../api/records.ts'

const isRelevant = ({ status }: NodeState) => status !== 'not_applicable'

/** The steps of one branch that its lane and its ladder show, from the first to the last. */
export const ladderSteps = (nodes: readonly NodeState[]) =>
  nodes
    .filter((node) => node.kind === 'ladder' && isRelevant(node))
    .sort((one, other) => one.sequence - other.sequence)

/** What may be learned at any time, and has no place on the ladder. */
export const sideSteps = (nodes: readonly NodeState[]) =>
  nodes.filter((node) => node.kind === 'profile' && isRelevant(node))

/** The steps of each branch, in the order in which the branches first occur. */
export function byBranch<Step extends { branch: string }>(steps: readonly Step[]) {
  const branches = new Map<string, Step[]>()
  for (const step of steps) {
    const known = branches.get(step.branch)
    if (known) known.push(step)
    else branches.set(step.branch, [step])
  }
  return branches
}
