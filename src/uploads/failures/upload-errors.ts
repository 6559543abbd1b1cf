import { errorBodyOf, statusOf } from '#core/http/failure.ts'
import { HttpError } from '#core/http/http-client.ts'
import { isNotAvailableHere } from '#core/http/not-available.ts'
import { type Fields, fieldsOf, textOrNull } from '#lib/readers.ts'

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

const said = (value: unknown) => textOrNull(value) ?? undefined

function refusalOf(body: Fields): Refusal {
  const { code, error, reason, details, message } = body
  return {
    code: said(code) ?? said(error),
    reason: said(reason) ?? said(fieldsOf(details).reason),
    detail: said(message),
  }
}

/** What a service answered, as a failure of this step; what says nothing of a service stays as it is. */
export function toUploadStepError(step: UploadStep, error: unknown): unknown {
  if (error instanceof UploadStepError || isNotAvailableHere(error)) return error
  if (error instanceof HttpError) {
    return new UploadStepError(step, statusOf(error), refusalOf(errorBodyOf(error)))
  }
  const { status, code } = (error ?? {}) as Record<string, unknown>
  if (typeof status !== 'number') return error
  return new UploadStepError(step, status, { code: said(code) })
}
