import type { Neighbourhood } from '../api/records.ts'

const SHOWN_AT_ONCE = 30

/** Many phones write Persian with the Arabic kaf and yeh, and without half-spaces. */
const folded = (text: string) =>
  text
    .toLowerCase()
    .replaceAll('\u200c', '')
    .replaceAll('ك', 'ک')
    .replaceAll('ي', 'ی')
    .replace(/\s+/g, ' ')
    .trim()

export function neighbourhoodSearch(all: Neighbourhood[]): (typed: string) => Neighbourhood[] {
  // People type a half-space as nothing, or as a space.
  const names = all.map(({ name }) => [folded(name), folded(name.replaceAll('\u200c', ' '))])
  return (typed) => {
    const wanted = folded(typed)
    return all
      .filter((_, index) => names[index]?.some((name) => name.includes(wanted)))
      .slice(0, SHOWN_AT_ONCE)
  }
}
