import { normalizeDigits } from './digits.ts'

/** Letters that people type for each other, on Arabic keyboards or in haste. The first stands for all. */
const ALIKE = ['یيىےئ', 'کكڪ', 'هةۀ', 'وؤ', 'اأإآ'].map(
  (letters) => [new RegExp(`[${letters.slice(1)}]`, 'g'), letters.charAt(0)] as const,
)
/** Vowel signs, the stretching line, and what nobody sees, such as the marks of a copied text; not the half-space. */
const UNTYPED = /(?!\u200c)[\p{Cf}\u064b-\u065f\u0670\u0640]/gu
const HALF_SPACES = /\u200c+/g

/** The text in the same letters, whatever keyboard it was typed on. All of it stays in its place. */
export const sameLetters = (text: string): string =>
  ALIKE.reduce(
    (plain, [letters, first]) => plain.replace(letters, first),
    normalizeDigits(text).toLowerCase(),
  )

/** With the half-spaces left out, and with spaces in their place: people type either. */
function spellings(text: string): [joined: string, spaced: string] {
  const plain = sameLetters(text).replace(UNTYPED, '')
  return [plain.replace(HALF_SPACES, ''), plain.replace(HALF_SPACES, ' ')]
}

/** The text without what people leave out. */
export const bareSpelling = (text: string): string =>
  text.toLowerCase().replace(UNTYPED, '').replace(HALF_SPACES, '')

/** The same in the same letters. Different names may be alike in it, such as "آوا" and "اوا". */
export const plainSpelling = (text: string): string => spellings(text)[0]

/**
 * Tells which texts hold the words, whatever keyboard they were typed on. A space at the end stands for the
 * end of a word.
 */
export function textSearch(words: string): (text: string) => boolean {
  const [joined, spaced] = spellings(words.replace(/\s+/g, ' '))
  return (text) => {
    const [textJoined, textSpaced] = spellings(text)
    return `${textJoined} `.includes(joined) || `${textSpaced} `.includes(spaced)
  }
}

/** Whether the name holds every word of the query, in any order. */
export const matchesNameQuery = (query: string, name: string): boolean =>
  query.split(/\s+/).every((word) => textSearch(word)(name))
