import { normalizeDigits } from '#lib/digits.ts'

/**
 * The number as the bank takes it. One that is copied from a Persian text has unseen marks around it, and many
 * forms have "IR" printed before the field.
 */
export const normaliseSheba = (text: string): string =>
  normalizeDigits(text)
    .replace(/[\s\p{Cf}-]/gu, '')
    .toUpperCase()
    .replace(/^(?:IBAN)?(?:IR)?(?=\d)/, 'IR')

/** An Iranian IBAN whose check digits are right (ISO 7064, MOD 97-10). */
export function isValidSheba(text: string): boolean {
  const sheba = normaliseSheba(text)
  if (!/^IR\d{24}$/.test(sheba)) return false
  const digits = (sheba.slice(4) + sheba.slice(0, 4)).replace(/[A-Z]/g, (letter) =>
    String(Number.parseInt(letter, 36)),
  )
  // Digit by digit: the whole is far more than a number holds exactly.
  return [...digits].reduce((rest, digit) => (rest * 10 + Number(digit)) % 97, 0) === 1
}
