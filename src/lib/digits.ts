/** A text with its digits as they are sent: Persian and Arabic keyboards have digits of their own. */
export function normalizeDigits(text: string): string {
  return text.replace(/[\u0660-\u0669\u06f0-\u06f9]/g, (digit) => String(digit.charCodeAt(0) & 0xf))
}

export const CODE_LENGTH = 6

/**
 * The one-time code, as far as it is typed. A pasted text message may say more than
 * the code: that it has 6 digits, or ends in 5 minutes.
 */
export function codeIn(typed: string): string {
  const text = normalizeDigits(typed)
  const standingAlone = /(?:^|\D)(\d{6})(?!\d)/.exec(text)
  return standingAlone?.[1] ?? text.replace(/\D/g, '').slice(0, CODE_LENGTH)
}
