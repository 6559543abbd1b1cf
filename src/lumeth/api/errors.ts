import { AnswerError, madeFrom, serverCodeOf, statusOf } from '#core/http/failure.ts'

/** What the service holds stands against the call. */
export class LumethConflictError extends Error {
  override name = 'LumethConflictError'
  readonly code: string

  constructor(code: string) {
    super(code)
    this.code = code
  }
}

/** The family has not opted in, is not connected, or may not see what it asks for. */
export class LumethUnavailableError extends Error {
  override name = 'LumethUnavailableError'
}

export class LumethRequestError extends AnswerError {
  override name = 'LumethRequestError'
}

export const lumethCodeOf = (failure: unknown) => serverCodeOf(failure, ['code', 'wrappedCode'])

export function throwLumethError(failure: unknown): never {
  const status = statusOf(failure)
  if (status === null || status < 400 || status >= 500) throw failure
  const code = lumethCodeOf(failure)
  if (status === 409) throw madeFrom(failure, new LumethConflictError(code ?? 'conflict'))
  if (status === 403 || status === 404)
    throw madeFrom(failure, new LumethUnavailableError(code ?? ''))
  throw madeFrom(failure, new LumethRequestError(status, code ?? 'bad_request'))
}

/** Whether the family has opted in, but its profile lacks what others would be matched by. */
export const isLumethNotListed = (failure: unknown): boolean =>
  failure instanceof LumethConflictError && failure.code === 'lumeth_not_listed'
