import { errorBodyOf, madeFrom, serverCodeOf, statusOf } from '#core/http/failure.ts'
import { textOrNull } from '#lib/readers.ts'

class PlanError extends Error {
  readonly code: string

  constructor(code: string) {
    super(code)
    this.code = code
  }
}

/** The service cannot do now what it was asked. */
export class PlanUnavailableError extends PlanError {
  override name = 'PlanUnavailableError'
}

export class PlanRefusedError extends PlanError {
  override name = 'PlanRefusedError'
  readonly status: number
  readonly reason: string | undefined
  readonly detail: string | undefined

  constructor(status: number, code: string, reason?: string, detail?: string) {
    super(code)
    this.status = status
    this.reason = reason
    this.detail = detail
  }
}

/** The service has answered, but with no place that a session can be joined at. */
export class PlanDescriptorError extends PlanError {
  override name = 'PlanDescriptorError'

  constructor() {
    super('join_descriptor_invalid')
  }
}

const REFUSALS = [403, 404, 409, 422]

const planErrorCode = (failure: unknown) => serverCodeOf(failure, ['code', 'reason', 'messageWord'])

/** For `catch`: a refusal and a 503 become errors of the plan's own, anything else goes on as it came. */
export function mapPlanError(failure: unknown): never {
  const status = statusOf(failure)
  if (status === 503) {
    throw madeFrom(failure, new PlanUnavailableError(planErrorCode(failure) ?? 'unavailable'))
  }
  if (status === null || !REFUSALS.includes(status)) throw failure
  const { reason, message } = errorBodyOf(failure)
  throw madeFrom(
    failure,
    new PlanRefusedError(
      status,
      planErrorCode(failure) ?? 'refused',
      textOrNull(reason) ?? undefined,
      textOrNull(message) ?? undefined,
    ),
  )
}
