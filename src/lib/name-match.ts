import { normalizeDigits } from './digits.ts'

/** Half-space, joiner, the stretching line and vowel signs: a name is the same without them. */
const UNTYPED = /\u200c|\u200d|\u0640|[\u064b-\u0652\u0670]/g

const SAME_LETTERS: readonly [forms: RegExp, letter: string][] = [
  [/[يىے]/g, 'ی'],
  [/[كڪ]/g, 'ک'],
  [/[ةۀ]/g, 'ه'],
  [/ؤ/g, 'و'],
  [/[أإآ]/g, 'ا'],
]

function folded(text: string): string {
  const plain = normalizeDigits(text).replace(UNTYPED, '').toLowerCase()
  return SAME_LETTERS.reduce((so, [forms, letter]) => so.replace(forms, letter), plain)
}

/** Whether the name holds every word of the query, in any order and from any keyboard. */
export function matchesNameQuery(query: string, name: string): boolean {
  const whole = folded(name)
  return folded(query)
    .split(/\s+/)
    .every((word) => whole.includes(word))
}
