import { sameLetters } from '#lib/text-search.ts'
import type { MessageMatch } from '#realtime/conversations/conversations-client.ts'

const MEDIA = ['image', 'video', 'media']
const FILES = ['file', 'document']
const VOICE = ['voice', 'audio']
const LINK = /https?:\/\/\S/i

type Test = (match: MessageMatch, type: string) => boolean

const passes = {
  all: () => true,
  text: ({ fileName }, type) => ![...MEDIA, ...FILES, ...VOICE].includes(type) && !fileName,
  media: (_match, type) => MEDIA.includes(type),
  file: ({ fileName }, type) =>
    FILES.includes(type) || (Boolean(fileName) && !MEDIA.includes(type)),
  link: ({ body }) => LINK.test(body ?? ''),
} satisfies Record<string, Test>

export type SearchResultFilter = keyof typeof passes

export const searchResultFilters = [
  { filter: 'all', text: 'filterAll' },
  { filter: 'text', text: 'filterText' },
  { filter: 'media', text: 'filterMedia' },
  { filter: 'file', text: 'filterFile' },
  { filter: 'link', text: 'filterLink' },
] as const satisfies readonly { filter: SearchResultFilter; text: string }[]

export function matchesPassing(
  filter: SearchResultFilter,
  matches: readonly MessageMatch[],
): MessageMatch[] {
  const test: Test = passes[filter]
  return matches.filter((match) => test(match, (match.type ?? '').toLowerCase()))
}

/** So many characters before the hit still fit on its line. */
const LEAD = 28

export interface SearchSnippet {
  before: string
  match: string
  after: string
}

/** The part of a text around its first hit. */
export function searchSnippet(text: string, query: string): SearchSnippet {
  const line = text.replace(/\s+/g, ' ').trim()
  const place = sameLetters(line).indexOf(sameLetters(query))
  if (place < 0) return { before: line, match: '', after: '' }
  const start = Math.max(0, place - LEAD)
  const end = place + query.length
  return {
    before: (start > 0 ? '…' : '') + line.slice(start, place),
    match: line.slice(place, end),
    after: line.slice(end),
  }
}
