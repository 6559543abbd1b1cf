import { normalizeDigits } from '#lib/digits.ts'

const GAP = '[ \\u00a0-]'
/** Hours, such as "0815 1415", whatever follows, and doses such as "2500 3000": they are read as a list. */
const HOURS = `0\\d[0-5][05]${GAP}[012]\\d[0-5][05](?:${GAP}\\d{4})*(?!\\d)`
const ROUND = `\\d{3}0(?:${GAP}\\d{3}0)+(?!${GAP}?\\d)`
/** Of a known length: a dose or an hour may follow. */
const IRANIAN = `(?:\\+98${GAP}?|0)(?:9\\d\\d${GAP}?\\d{3}(?:${GAP}?\\d){4}|[1-8]\\d${GAP}[2-9](?:${GAP}?\\d){7})(?!\\d)`
/** What else begins like "025 050" or "0800 5" names doses or hours. */
const PHONE = `(?=\\+|0(?!00|\\d[05](?!\\d)|\\d\\d0(?!\\d))\\d\\d)\\+?\\d(?:${GAP}?\\d){7,14}`
/** A card, or a local number, and no years. */
const FOURS = `(?![01]|20)\\d{4}(?:${GAP}\\d{4}|(?:${GAP}\\d{4}){3})`
/** Longer than a card: of a bank account, nobody may take the end for a phone number. */
const ACCOUNT = `\\d(?:${GAP}?\\d){16,}`
/** Dialled numbers, and all others: nothing may begin in the middle of an amount, a date or a time. */
const NUMBERS = new RegExp(
  `${HOURS}|${ROUND}|(${IRANIAN}|(?:${PHONE}|${FOURS})(?!${GAP}?\\d|[.,:/٫٬]\\d))|${ACCOUNT}|\\d[\\d+.,:/٫٬]*`,
  'g',
)

/** A text in pieces: every second one is a phone or card number whose groups must keep their order. */
export function splitDialled(text: string): string[] {
  const pieces: string[] = []
  let done = 0
  for (const { 1: dialled, index } of normalizeDigits(text).matchAll(NUMBERS)) {
    if (!dialled || !/\D/.test(dialled)) continue
    const end = index + dialled.length
    pieces.push(text.slice(done, index), text.slice(index, end))
    done = end
  }
  pieces.push(text.slice(done))
  return pieces
}
