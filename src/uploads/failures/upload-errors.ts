import { HttpError } from '#core/http/http-client.ts'
import { isNotAvailableHere } from '#core/http/not-available.ts'

/** "record" stands for storing the uploaded file's id wherever it belongs. */
export type UploadStep = 'init' | 'put' | 'complete' | 'record'

interface Refusal {
  code?: string
  reason?: string
  /** The service's own sentence. */
  detail?: string
}

/** One step of an upload failed; without a status no answer came. */
export class UploadStepError extends Error {
  override name = 'UploadStepError'
  readonly step: UploadStep
  readonly status: number | null
  readonly code: string | undefined
  readonly reason: string | undefined
  readonly detail: string | undefined

  constructor(step: UploadStep, status: number | null, refusal: Refusal = {}) {
    super(`upload ${step} failed (${status ?? 'network'})`)
    this.step = step
    this.status = status
    this.code = refusal.code
    this.reason = refusal.reason
    this.detail = refusal.detail
  }
}

/** Thrown before anything is sent; a caller may derive a kind of its own. */
export class FileTooLargeError extends Error {
  override name = 'FileTooLargeError'
}

/** Thrown before anything is sent; a caller may derive a kind of its own. */
export class FileTypeNotAllowedError extends Error {
  override name = 'FileTypeNotAllowedError'
}

const textOf = (value: unknown) => (typeof value === 'string' ? value : undefined)

function refusalOf(body: unknown): Refusal {
  const { code, error, reason, details, message } = (body ?? {}) as Record<string, unknown>
  return {
    code: textOf(code) ?? textOf(error),
    reason: textOf(reason) ?? textOf((details as Refusal | undefined)?.reason),
    detail: textOf(message),
  }
}

/** What a service answered, as a failure of this step; what says nothing of a service stays as it is. */
export function toUploadStepError(step: UploadStep, error: unknown): unknown {
  if (error instanceof UploadStepError || isNotAvailableHere(error)) return error
  if (error instanceof HttpError) {
    const { response } = error
    return new UploadStepError(step, response?.status ?? null, refusalOf(response?.data))
  }
  const { status, code } = (error ?? {}) as Record<string, unknown>
  if (typeof status !== 'number') return error
  return new UploadStepError(step, status, { code: textOf(code) })
}
