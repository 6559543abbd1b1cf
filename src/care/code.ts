import { withoutTrailingSlashes } from '#core/config/profile.ts'
import { publicBase } from '#core/config/public-base.ts'
import { normalizeDigits } from '#lib/digits.ts'

export const CARE_CODE_LENGTH = 8
/** The characters of a code: without I, O, 0 and 1, which people take for each other. */
const CARE_CODE_ALPHABET = 'ABCDEFGHJKLMNPQRSTUVWXYZ23456789'

/** Who is to use the code of a link; the other side made it. */
export type CareLinkTarget = 'family' | 'practitioner'

/** Direction marks come along when a code is copied out of a Persian message. */
export function normaliseCareCode(text: string): string {
  return normalizeDigits(text)
    .replace(/[\s\u200e\u200f\u2010-\u2015-]/g, '')
    .toUpperCase()
}

export function isCareCode(text: string): boolean {
  return (
    text.length === CARE_CODE_LENGTH && [...text].every((one) => CARE_CODE_ALPHABET.includes(one))
  )
}

export function formatCareCode(code: string): string {
  return code.length === CARE_CODE_LENGTH ? `${code.slice(0, 4)}-${code.slice(4)}` : code
}

export function readCodeFromHash(fragment: string): string | null {
  try {
    const code = normaliseCareCode(decodeURIComponent(fragment.replace(/^#/, '')))
    return isCareCode(code) ? code : null
  } catch {
    return null
  }
}

/** The code stands in the fragment, which no server is sent and no log keeps. */
export function careInviteLink(target: CareLinkTarget, code: string, base = publicBase()): string {
  return `${withoutTrailingSlashes(base)}/care-invite/${target}#${code}`
}
