import { ARABIC_MARKS_RE, INVISIBLE_CHARS_RE } from '../messages/text-patterns.ts'

const SHORTEST_QUERY = 3

/** Half-spaces and vowel marks say nothing about a name: with them alone nobody would be found. */
export function isSearchableQuery(query: string): boolean {
  const letters = query.replace(INVISIBLE_CHARS_RE, '').replace(ARABIC_MARKS_RE, '')
  return letters.trim().length >= SHORTEST_QUERY
}
