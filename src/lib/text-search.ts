import { normalizeDigits } from './digits.ts'

const LETTERS: Record<string, string> = { ي: 'ی', ى: 'ی', ك: 'ک' }
const ARABIC_LETTERS = /[يىك]/g
/** Vowel signs, the stretching line, and what has no width; but not the half-space. */
const UNTYPED = /\u200b|\u200d|\ufeff|[\u064b-\u065f\u0670\u0640]/g
const HALF_SPACES = /\u200c+/g

/** The text with its half-spaces left out, and with spaces in their place: people type either. */
function spellings(text: string): [joined: string, spaced: string] {
  const plain = normalizeDigits(text)
    .toLowerCase()
    .replace(UNTYPED, '')
    .replace(ARABIC_LETTERS, (letter) => LETTERS[letter] ?? letter)
  return [plain.replace(HALF_SPACES, ''), plain.replace(HALF_SPACES, ' ')]
}

/**
 * Tells which texts hold the words, whatever keyboard they were typed on: many phones write Persian
 * with Arabic letters and without half-spaces. A space at the end stands for the end of a word.
 */
export function textSearch(words: string): (text: string) => boolean {
  const [joined, spaced] = spellings(words)
  return (text) => {
    const [textJoined, textSpaced] = spellings(text)
    return `${textJoined} `.includes(joined) || `${textSpaced} `.includes(spaced)
  }
}
