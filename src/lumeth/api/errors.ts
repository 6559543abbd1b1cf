import { wasRefused } from '#account/child/errors.ts'
import { serverCodeOf, statusOf } from '#core/http/failure.ts'

const REQUEST_TIMEOUT = 408

/** The service said no, and nothing has changed. */
export class LumethRefusal extends Error {}

/** What the service holds stands against the call. */
export class LumethConflictError extends LumethRefusal {
  override name = 'LumethConflictError'
  readonly code: string

  constructor(code: string) {
    super(code)
    this.code = code
  }
}

/** Not opted in, not connected, or not this person's to see. */
export class LumethUnavailableError extends LumethRefusal {
  override name = 'LumethUnavailableError'
}

export class LumethRequestError extends LumethRefusal {
  override name = 'LumethRequestError'
  readonly status: number
  readonly code: string

  constructor(status: number, code: string) {
    super(code)
    this.status = status
    this.code = code
  }
}

export const lumethCodeOf = (failure: unknown) => serverCodeOf(failure, ['code', 'wrappedCode'])

export function throwLumethError(failure: unknown): never {
  const status = statusOf(failure)
  if (status === null || status < 400 || status >= 500) throw failure
  const code = lumethCodeOf(failure)
  if (status === 409) throw new LumethConflictError(code ?? 'conflict')
  if (status === 403 || status === 404) throw new LumethUnavailableError(code ?? '')
  throw new LumethRequestError(status, code ?? 'bad_request')
}

/** Opted in, but the profile lacks what the others would be matched by. */
export const isLumethNotListed = (failure: unknown): boolean =>
  failure instanceof LumethConflictError && failure.code === 'lumeth_not_listed'

/** Whether a write that failed so may have been made all the same. */
export function mayHaveArrived(failure: unknown): boolean {
  if (failure instanceof LumethRequestError) return failure.status === REQUEST_TIMEOUT
  return !(failure instanceof LumethRefusal || wasRefused(failure))
}
