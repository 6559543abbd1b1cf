import type { QueryKey } from '@tanstack/react-query'
import { queryClient } from '#core/cache/query-client.ts'
import { CareError } from '../api/errors.ts'
import type { CareInvite } from '../api/records.ts'
import { formatCareCode } from '../code.ts'

export type IssuedCode = CareInvite & { code: string }

/** The open codes are read again after a failure too: one whose answer was lost is among them. */
export async function issuedCode(
  answer: Promise<CareInvite>,
  openCodes: QueryKey,
): Promise<IssuedCode> {
  try {
    const { code, ...invite } = await answer
    if (!code) throw new CareError('UNKNOWN')
    return { ...invite, code }
  } finally {
    void queryClient.invalidateQueries({ queryKey: openCodes })
  }
}

/** In a Persian sentence "2345-ABCD" would be shown as "ABCD-2345", but for a left-to-right mark. */
export function codeInSentence(code: string, language: string): string {
  const halvesWouldSwap = language === 'fa' && /^\d{4}/.test(code)
  return `${halvesWouldSwap ? '\u200e' : ''}${formatCareCode(code)}`
}
