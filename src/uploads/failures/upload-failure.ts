import type { TFunction } from 'i18next'
import { isNotAvailableHere } from '#core/http/not-available.ts'
import {
  FileTooLargeError,
  FileTypeNotAllowedError,
  type UploadStep,
  UploadStepError,
} from './upload-errors.ts'
import '../texts.ts'

/** Each has its text under `upload.failed`. */
type UploadFailureCause =
  'offline' | 'session' | 'forbidden' | 'tooLarge' | 'type' | 'storageFull' | 'notHere' | 'server'

export interface UploadFailure {
  cause: UploadFailureCause
  step: UploadStep | null
  /** Null when no answer came. */
  status: number | null
  /** The service's own word for why. */
  reason?: string
}

const BYTES_IN_MEGABYTE = 1024 * 1024

/** Services that refuse a file by 400 or 422 tell size and type apart only in words. */
function causeOfWords(reason = '', detail = ''): UploadFailureCause {
  if (/SIZE_OVER_CEILING$/.test(reason)) return 'tooLarge'
  if (/(CONTENT_TYPE_NOT_ALLOWED|KIND_NOT_ADMITTED)$/.test(reason)) return 'type'
  if (/exceeds|max size|at most \d+\s?MB/i.test(detail)) return 'tooLarge'
  if (/unsupported content type|must be (an? )?image|must be .*, not /i.test(detail)) return 'type'
  return 'server'
}

function causeOfRefusal({ step, status, code, reason, detail }: UploadStepError) {
  switch (status) {
    case null:
      return 'offline'
    case 401:
      return 'session'
    case 403:
      // The person may add files here, or there would be no address: it is the address that failed.
      return step === 'put' ? 'server' : 'forbidden'
    case 413:
      return code === 'QUOTA_EXCEEDED' ? 'storageFull' : 'tooLarge'
    case 415:
      return 'type'
    case 400:
    case 422:
      return causeOfWords(reason, detail)
    default:
      return 'server'
  }
}

export function classifyUploadFailure(error: unknown): UploadFailure {
  if (isNotAvailableHere(error)) return { cause: 'notHere', step: 'init', status: 503 }
  if (error instanceof FileTooLargeError) return { cause: 'tooLarge', step: null, status: null }
  if (error instanceof FileTypeNotAllowedError) return { cause: 'type', step: null, status: null }
  if (!(error instanceof UploadStepError)) return { cause: 'server', step: null, status: null }
  const { step, status, reason } = error
  return { cause: causeOfRefusal(error), step, status, ...(reason && { reason }) }
}

/** Classifies the error and leaves a trace for support. The surface names the screen. */
export function reportUploadFailure(surface: string, error: unknown): UploadFailure {
  const failure = classifyUploadFailure(error)
  const { cause, step, status, reason = null } = failure
  const online = globalThis.navigator?.onLine ?? null
  console.warn('[upload] failed', { surface, cause, step, status, reason, online })
  return failure
}

/** What the person reads. `overrides` are finished texts; `mb` is the limit that a file exceeds. */
export function uploadFailureText(
  t: TFunction<'common'>,
  cause: UploadFailureCause,
  overrides: Partial<Record<UploadFailureCause, string>> = {},
  { mb = '' }: { mb?: string | number } = {},
): string {
  return overrides[cause] ?? t(`upload.failed.${cause}`, { mb })
}

/** What people quote to support, such as "put-net" or "init-503". */
export function uploadRefCode(failure: UploadFailure | null | undefined): string | null {
  if (!failure?.step) return null
  const { step, status, reason } = failure
  return [step, status ?? 'net', reason].filter(Boolean).join('-')
}

/** The reference line as plain text; its code reads left to right in any language. */
export function uploadRefLabel(
  t: TFunction<'common'>,
  failure: UploadFailure | null | undefined,
): string | undefined {
  const code = uploadRefCode(failure)
  return code ? `${t('upload.refLabel')} \u2066${code}\u2069` : undefined
}

export const bytesToMegabytes = (bytes: number) => Math.round(bytes / BYTES_IN_MEGABYTE)
