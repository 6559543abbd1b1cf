import { AnswerError, errorBodyOf, madeFrom, serverCodeOf, statusOf } from '#core/http/failure.ts'
import { HttpError } from '#core/http/http-client.ts'
import { numberOrNull, oneOf } from '#lib/readers.ts'

export class FamilyConnectionError extends AnswerError {
  override name = 'FamilyConnectionError'
}

/** As many requests were sent as one day allows. */
export class FamilyRequestCapError extends Error {
  override name = 'FamilyRequestCapError'
  readonly retryAfterSeconds: number | null

  constructor(retryAfterSeconds: number | null) {
    super('FAMILY_REQUEST_DAILY_CAP')
    this.retryAfterSeconds = retryAfterSeconds
  }
}

function waitOf(failure: unknown): number | null {
  const header = failure instanceof HttpError && failure.response?.headers?.get('retry-after')
  return (
    numberOrNull(errorBodyOf(failure).retryAfterSeconds) ?? numberOrNull(header && Number(header))
  )
}

/** For `catch`: a refusal and the cap become errors of their own, anything else goes on as it came. */
export function mapFamilyConnectionError(failure: unknown): never {
  const status = statusOf(failure)
  if (status === 429) throw madeFrom(failure, new FamilyRequestCapError(waitOf(failure)))
  if (status !== 400 && status !== 404 && status !== 409) throw failure
  const code = serverCodeOf(failure, ['code', 'messagePrefix'])
  throw madeFrom(failure, new FamilyConnectionError(status, code ?? 'refused'))
}

const INVITATION_REFUSALS = [
  'INVITATION_EXPIRED',
  'INVITATION_NOT_PENDING',
  'PATIENT_ALREADY_CONNECTED',
  'CLINIC_INACTIVE',
] as const

export const invitationRefusalKey = (code: string) =>
  `invitations.refused.${oneOf(INVITATION_REFUSALS, code) ?? 'generic'}` as const
