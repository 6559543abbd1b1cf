import type { Ground } from '../ground/ground.ts'
import { createJourneyStore } from '../journey/store.ts'
import type { Profile } from './access.ts'
import { standingOf } from './standing.ts'

export const TALKING = 'expressive_language'

/** From which step on the journey has which word for it, the highest first. */
const TALKS = [
  [6, 'sentences'],
  [2, 'few_words'],
  [1, 'no_words'],
] as const

/** Tells the journey how the child talks. Where no step is reached, the family's own answer stands. */
export function reportTalking(ground: Ground, profile: Profile): void {
  const place = standingOf(ground, profile).places.find(({ branch }) => branch.key === TALKING)
  const reached = place?.reached?.step.sequence ?? 0
  const [from = 0, found = null] = TALKS.find(([from]) => reached >= from) ?? []
  // A "yes" says nothing against what the family has told of the steps above it.
  const toldMore = TALKS.some(([higher, word]) => higher > from && word === profile.child.talks)
  const talksOnPath = toldMore && place?.next?.status === 'unknown' ? null : found
  createJourneyStore(ground).change('persons', profile.child, { talksOnPath })
}
