import { expect, it } from 'vitest'
import { QuorelAuthError } from '#core/session/auth-errors.ts'
import {
  cancelErrorKind,
  classifyDeletionError,
  requestCodeErrorKind,
} from './deletion-failures.ts'

it.each([
  [classifyDeletionError, 401, 'Code EXPIRED after too many minutes', 'code_expired'],
  [classifyDeletionError, 403, 'PERSONA_NOT_HELD', 'not_held'],
  [classifyDeletionError, 400, 'PERSONA_NOT_HELD', 'failed'],
  [requestCodeErrorKind, 429, 'Wait', 'resend_cooldown'],
  [requestCodeErrorKind, 503, 'Not sent', 'delivery_failed'],
  [cancelErrorKind, 409, 'DELETION_FINALISED', 'cancel_too_late'],
  [cancelErrorKind, 409, 'Busy', 'failed'],
])('%o reads %i "%s" as %s, but not from a proxy', (kindOf, statusCode, message, kind) => {
  const body = { statusCode, message }
  expect(kindOf(new QuorelAuthError(statusCode, body, false))).toBe(kind)
  expect(kindOf(new QuorelAuthError(statusCode, body, true))).toBe('failed')
})
