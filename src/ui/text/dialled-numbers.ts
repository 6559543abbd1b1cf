import { normalizeDigits } from '#lib/digits.ts'

const GAP = '[ \\u00a0-]'
const PHONE = `(?=\\+|0(?!00)\\d\\d)\\+?\\d(?:${GAP}?\\d){7,14}`
/** A card, or a local number. Years and round amounts of four digits are read as a list. */
const FOURS = `(?!1|20|(?:\\d{3}0${GAP}?)+(?!\\d))\\d{4}(?:${GAP}\\d{4}|(?:${GAP}\\d{4}){3})`
/** Longer than a card: of a bank account, nobody may take the end for a phone number. */
const ACCOUNT = `\\d(?:${GAP}?\\d){16,}`
/** Dialled numbers, and all others: nothing may begin in the middle of an amount, a date or a time. */
const NUMBERS = new RegExp(`((?:${PHONE}|${FOURS})(?!${GAP}?\\d))|${ACCOUNT}|\\d[\\d+.,:/٫٬]*`, 'g')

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
