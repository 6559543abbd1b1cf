import { errorBodyOf, madeFrom, serverCodeOf, statusOf } from '#core/http/failure.ts'
import { numberOrNull, oneOf } from '#lib/readers.ts'

const FAMILY_MEMBERS_ERROR_CODES = [
  'VALIDATION',
  'ACCOUNT_NOT_FOUND',
  'ALREADY_MEMBER',
  'LIMIT_REACHED',
  'COOLDOWN',
  'BLOCKED',
  'NOT_FOUND',
] as const
export type FamilyMembersErrorCode = (typeof FAMILY_MEMBERS_ERROR_CODES)[number] | 'generic'

/** The only way in which a call about family members fails. */
export class FamilyMembersError extends Error {
  override name = 'FamilyMembersError'
  /** 0 when no answer came. */
  readonly status: number
  readonly code: FamilyMembersErrorCode
  readonly retryAfterSeconds: number | null

  constructor(status: number, code: FamilyMembersErrorCode, retryAfterSeconds: number | null) {
    super(code)
    this.status = status
    this.code = code
    this.retryAfterSeconds = retryAfterSeconds
  }
}

export function toFamilyMembersError(error: unknown): FamilyMembersError {
  const body = errorBodyOf(error)
  const named = serverCodeOf(error, ['code', 'message', 'error']) ?? ''
  // An explanation may follow: "LIMIT_REACHED: …".
  const [word] = named.split(/[\s:]/, 1)
  const wait = body.retryAfterSeconds ?? body.retry_after_s
  const code = oneOf(FAMILY_MEMBERS_ERROR_CODES, word) ?? 'generic'
  return madeFrom(error, new FamilyMembersError(statusOf(error) ?? 0, code, numberOrNull(wait)))
}
