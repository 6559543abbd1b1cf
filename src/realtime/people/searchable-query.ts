import { plainSpelling } from '#lib/text-search.ts'

const SHORTEST_QUERY = 3

/** Half-spaces and vowel marks say nothing about a name: with them alone nobody would be found. */
export const isSearchableQuery = (query: string): boolean =>
  plainSpelling(query).trim().length >= SHORTEST_QUERY
