import { CareError } from '../api/errors.ts'
import type { CareInvite } from '../api/records.ts'
import { formatCareCode } from '../code.ts'

export type IssuedCode = CareInvite & { code: string }

export function withItsCode({ code, ...invite }: CareInvite): IssuedCode {
  if (!code) throw new CareError('UNKNOWN')
  return { ...invite, code }
}

/**
 * Digits join the Persian word before them, be it only a child's name in an English sentence:
 * "2345-ABCD" would be shown as "ABCD-2345", but for a left-to-right mark.
 */
export function codeInSentence(code: string): string {
  return `${/^\d/.test(code) ? '\u200e' : ''}${formatCareCode(code)}`
}
