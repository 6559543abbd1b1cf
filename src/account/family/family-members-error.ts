import { HttpError } from '#core/http/http-client.ts'
import { textOf } from './family-records.ts'

const CODES = [
  'VALIDATION',
  'ACCOUNT_NOT_FOUND',
  'ALREADY_MEMBER',
  'LIMIT_REACHED',
  'COOLDOWN',
  'BLOCKED',
  'NOT_FOUND',
] as const
export type FamilyMembersErrorCode = (typeof CODES)[number] | 'generic'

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
  const response = error instanceof HttpError ? error.response : undefined
  const body: Record<string, unknown> = Object(response?.data)
  const named = textOf(body.code) ?? textOf(body.message) ?? textOf(body.error) ?? ''
  // An explanation may follow: "LIMIT_REACHED: …".
  const [word] = named.split(/[\s:]/, 1)
  const wait = body.retryAfterSeconds ?? body.retry_after_s
  return new FamilyMembersError(
    response?.status ?? 0,
    CODES.find((code) => code === word) ?? 'generic',
    Number.isFinite(wait) ? (wait as number) : null,
  )
}
