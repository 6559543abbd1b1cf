import { type Fields, fieldsOf, nonBlankTextOrNull, textOf } from '#lib/readers.ts'
import { QuorelAuthError } from '../session/auth-errors.ts'
import { HttpError } from './http-client.ts'
import { isNotAvailableHere } from './not-available.ts'

/** Null when no answer came, or the failure is not that of a request. */
export function statusOf(failure: unknown): number | null {
  return failure instanceof HttpError ? (failure.response?.status ?? null) : null
}

/** Whether asking again would change nothing: what is gone, or not for this person, stays so. */
export function isFinalStatus(status: number | null): boolean {
  return status !== null && status >= 400 && status < 500 && status !== 408 && status !== 429
}

/** A feature's own error for an answer that was no success. */
export class AnswerError extends Error {
  readonly status: number
  readonly code: string

  constructor(status: number, code: string) {
    super(code)
    this.status = status
    this.code = code
  }
}

/**
 * Gives a feature's own error the failure that it was made from, which alone says what became of the
 * request.
 */
export function madeFrom<Own extends Error>(
  failure: unknown,
  error: Own,
): Own & { failure: unknown } {
  return Object.assign(error, { failure })
}

/** The failure of the request itself, whatever a feature has made of it. */
function originOf(failure: unknown): unknown {
  return failure instanceof Error && 'failure' in failure ? originOf(failure.failure) : failure
}

/** The status that the service itself has answered, even where a feature has made its own error of it. */
export function answeredStatusOf(failure: unknown): number | null {
  const origin = originOf(failure)
  if (origin instanceof QuorelAuthError) return origin.opaqueBody ? null : origin.status
  return statusOf(origin)
}

/**
 * Whether the service said no, so that nothing has changed. After any other failure a write may have
 * been made all the same: a 5xx can come from a proxy that has given up waiting.
 */
export function wasRefused(failure: unknown): boolean {
  if (isNotAvailableHere(originOf(failure))) return true
  const status = answeredStatusOf(failure)
  return status !== null && status >= 400 && status < 500 && status !== 408
}

/** Empty when the answer has no body, or one that is no record, such as a proxy's error page. */
export function errorBodyOf(failure: unknown): Fields {
  return fieldsOf(failure instanceof HttpError ? failure.response?.data : undefined)
}

/** Where services name why they refuse. */
const PLACES = {
  code: (body) => body.code,
  error: (body) => body.error,
  reason: (body) => body.reason,
  message: (body) => body.message,
  /** `{ message: { code } }` */
  wrappedCode: ({ message }) => fieldsOf(message).code,
  /** "CARE_OWN_CHILD: …"; a list of messages counts by its first. */
  messagePrefix: ({ message }) =>
    /^([A-Z][A-Z0-9_]+):/.exec(textOf(Array.isArray(message) ? message[0] : message))?.[1],
  /** A message that is nothing but a word like "slot_taken". */
  messageWord: ({ message }) => /^[a-z][a-z0-9_]+$/.exec(textOf(message).trim())?.[0],
} satisfies Record<string, (body: Fields) => unknown>

export type CodePlace = keyof typeof PLACES

/** The code with which a service refuses: the first that is not blank. Each service has its own order. */
export function serverCodeOf(
  failure: unknown,
  order: readonly CodePlace[] = ['code'],
): string | null {
  const body = errorBodyOf(failure)
  return order.map((place) => nonBlankTextOrNull(PLACES[place](body))).find(Boolean) ?? null
}
