import { expect, it } from 'vitest'
import type { MessageMatch } from '#realtime/conversations/conversations-client.ts'
import { matchesPassing, searchResultFilters, searchSnippet } from './search-matches.ts'

it.each<[string, Partial<MessageMatch>, string[]]>([
  ['a text', { type: 'text', body: 'Hello' }, ['all', 'text']],
  ['a text with a link', { type: 'text', body: 'See HTTPS://a.b' }, ['all', 'text', 'link']],
  ['a text about links', { type: 'text', body: 'https:// is how they begin' }, ['all', 'text']],
  ['a picture', { type: 'IMAGE', fileName: 'a.png' }, ['all', 'media']],
  ['a document', { type: 'document' }, ['all', 'file']],
  ['a text with a file', { type: 'text', fileName: 'a.pdf' }, ['all', 'file']],
  ['a voice message', { type: 'voice', body: 'Listen' }, ['all']],
  ['something without a type', {}, ['all', 'text']],
])('%s passes its filters', (_what, match, passed) => {
  const matches = [match as MessageMatch]
  const filters = searchResultFilters
    .map(({ filter }) => filter)
    .filter((filter) => matchesPassing(filter, matches).length > 0)
  expect(filters).toEqual(passed)
})

const FORTY = '0123456789'.repeat(4)

it.each([
  ['from the start', 'She  said\nAGAIN today', 'again', ['She said ', 'AGAIN', ' today']],
  ['far inside', `${FORTY}hit`, 'hit', [`…${FORTY.slice(12)}`, 'hit', '']],
  ['from another keyboard', 'این کتاب', 'كتاب', ['این ', 'کتاب', '']],
  ['nowhere', 'کتاب\u200cها', 'کتابها', ['کتاب\u200cها', '', '']],
])('shows a hit %s', (_where, text, query, [before, match, after]) => {
  expect(searchSnippet(text, query)).toEqual({ before, match, after })
})
