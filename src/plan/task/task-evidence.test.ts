/*
 * Checks `uploadTaskEvidence` with the plan service's calls spied on, so no network is needed.
 * Refusals at the first call must come out of `classifyUploadFailure` with the right cause, and a
 * removed file must not be completed.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { classifyUploadFailure } from '#uploads/failures/upload-failure.ts'
import { PlanRefusedError, PlanUnavailableError } from '../api/errors.ts'
import { planApi } from '../api/plan-api.ts'
import { uploadTaskEvidence } from './task-evidence.ts'

afterEach(() => vi.restoreAllMocks())

/**
 * One byte and no type, hence the `size: 1` and the fallback `image/jpeg` expected below. The
 * default signal is made anew for each call and is not aborted.
 */
const upload = (signal = new AbortController().signal) =>
  uploadTaskEvidence(new File(['x'], 'a'), 's', () => {}, signal)

test.each([
  [new PlanUnavailableError('down'), 'server'],
  [new PlanRefusedError(422, 'evidence_type_not_allowed'), 'type'],
  [new PlanRefusedError(422, 'evidence_rejected', undefined, 'Quota used up'), 'storageFull'],
  [new PlanRefusedError(422, 'evidence_rejected', 'X_SIZE_OVER_CEILING', 'quota'), 'tooLarge'],
  [new PlanRefusedError(403, 'not_the_assignee'), 'forbidden'],
])('a file refused with %s is worded as "%s"', async (refusal, cause) => {
  vi.spyOn(planApi, 'startEvidence').mockRejectedValue(refusal)
  expect(await upload().catch(classifyUploadFailure)).toMatchObject({ step: 'init', cause })
})

test('a file that needs no upload is completed, unless it was removed meanwhile', async () => {
  const ticket = { attachmentId: 'a', uploadUrl: null, method: 'PUT', requiredHeaders: {} }
  const start = vi.spyOn(planApi, 'startEvidence').mockResolvedValue(ticket)
  const complete = vi.spyOn(planApi, 'completeEvidence').mockResolvedValue()
  expect(await upload()).toBe('a')
  expect(start).toHaveBeenCalledWith('s', { contentType: 'image/jpeg', size: 1, filename: 'a' })

  // The abort lands while the first call is still awaited, so the check after it throws. The one
  // completion counted is the earlier upload's.
  const removal = new AbortController()
  const removed = upload(removal.signal)
  removal.abort()
  await expect(removed).rejects.toThrow()
  expect(complete).toHaveBeenCalledOnce()
})
