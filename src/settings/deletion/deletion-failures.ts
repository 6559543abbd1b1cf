import { authErrorNames, QuorelAuthError } from '#core/session/auth-errors.ts'

/** Each has its text in `deletion.err`. */
export type DeletionErrorKind =
  | 'wrong_code'
  | 'code_expired'
  | 'too_many_attempts'
  | 'not_held'
  | 'contact_support'
  | 'resend_cooldown'
  | 'delivery_failed'
  | 'cancel_too_late'
  | 'failed'
  | 'schedule_unconfirmed'
  | 'cancel_unconfirmed'

const isOwnAnswer = (error: unknown): error is QuorelAuthError =>
  error instanceof QuorelAuthError && !error.opaqueBody

export function classifyDeletionError(error: unknown): DeletionErrorKind {
  if (isOwnAnswer(error) && error.status === 401) {
    const body = JSON.stringify(error.body)
    if (/expired/i.test(body)) return 'code_expired'
    return /too many/i.test(body) ? 'too_many_attempts' : 'wrong_code'
  }
  if (authErrorNames(error, 'PERSONA_NOT_HELD', 403)) return 'not_held'
  return authErrorNames(error, 'ACCOUNT_NOT_SELF_DELETABLE', 409) ? 'contact_support' : 'failed'
}

export function requestCodeErrorKind(error: unknown): DeletionErrorKind {
  if (!isOwnAnswer(error)) return 'failed'
  if (error.status === 429) return 'resend_cooldown'
  return error.status === 503 ? 'delivery_failed' : 'failed'
}

export function cancelErrorKind(error: unknown): DeletionErrorKind {
  return authErrorNames(error, 'DELETION_FINALISED', 409) ? 'cancel_too_late' : 'failed'
}
