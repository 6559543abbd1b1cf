/*
 * Filters neighbourhoods by typed text, keeping their order and returning at most thirty.
 */
import { textSearch } from '#lib/text-search.ts'
import type { Neighbourhood } from '../api/records.ts'

const SHOWN_AT_ONCE = 30

export function neighbourhoodsMatching(all: readonly Neighbourhood[], typed: string) {
  const matches = textSearch(typed.trim())
  return all.filter(({ name }) => matches(name)).slice(0, SHOWN_AT_ONCE)
}
