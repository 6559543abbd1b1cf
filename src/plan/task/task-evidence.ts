/*
 * Takes a task's file through three steps in order: ask the plan service for a ticket, send the
 * file if the ticket has an address, then report it complete. Failures of the two service calls
 * are rethrown as upload errors naming their step, and removal is checked after each wait before
 * the next step begins.
 */
import {
  toUploadStepError,
  type UploadStep,
  UploadStepError,
} from '#uploads/failures/upload-errors.ts'
import { putUploadWithProgress } from '#uploads/sending/put-with-progress.ts'
import { PlanRefusedError, PlanUnavailableError } from '../api/errors.ts'
import { planApi } from '../api/plan-api.ts'

/** The largest files, in bytes. Only shown: the service decides what it takes. */
export const EVIDENCE_LIMITS = { image: 25 * 1024 * 1024, video: 512 * 1024 * 1024 }

export const evidenceKindOf = (file: File) => (file.type.startsWith('video/') ? 'video' : 'image')

/** The plan service's refusals, in the terms in which every upload's failure is worded. */
function evidenceUploadError(step: UploadStep, failure: unknown): unknown {
  if (failure instanceof PlanUnavailableError) return new UploadStepError(step, 503, failure)
  if (failure instanceof PlanRefusedError) {
    const { code, reason, detail = '' } = failure
    if (code === 'evidence_type_not_allowed') return new UploadStepError(step, 415, { code })
    if (code === 'evidence_rejected') {
      // A given reason outranks the wording: "Quota used up" without one becomes 413, while
      // `X_SIZE_OVER_CEILING` with detail "quota" stays 400.
      return !reason && /quota/i.test(detail)
        ? new UploadStepError(step, 413, { code: 'QUOTA_EXCEEDED' })
        : new UploadStepError(step, 400, failure)
    }
  }
  return toUploadStepError(step, failure)
}

/**
 * Must throw: a value returned from `catch` would pass for a ticket.
 */
const failingAt = (step: UploadStep) => (failure: unknown) => {
  throw evidenceUploadError(step, failure)
}

/** Gives the attachment's id. The browser streams the file from where it lies; nothing reads it. */
export async function uploadTaskEvidence(
  file: File,
  stepId: string,
  onProgress: (percent: number) => void,
  signal: AbortSignal,
): Promise<string> {
  const stopIfUnwanted = () => {
    if (signal.aborted) throw new DOMException('The file was removed', 'AbortError')
  }
  const contentType = file.type || 'image/jpeg'
  const { attachmentId, uploadUrl, method, requiredHeaders } = await planApi
    .startEvidence(stepId, { contentType, size: file.size, filename: file.name })
    .catch(failingAt('init'))
  stopIfUnwanted()
  if (uploadUrl) {
    // Headers that came with the ticket go out unchanged, with nothing added.
    const isSigned = Object.keys(requiredHeaders).length > 0
    const headers = isSigned ? requiredHeaders : { 'Content-Type': contentType }
    await putUploadWithProgress(uploadUrl, method, headers, file, onProgress, signal)
    stopIfUnwanted()
  }
  await planApi.completeEvidence(stepId, attachmentId).catch(failingAt('complete'))
  return attachmentId
}
