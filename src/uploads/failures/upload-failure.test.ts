import { expect, it } from 'vitest'
import { HttpError } from '#core/http/http-client.ts'
import { QuorelAuthError } from '#core/session/auth-errors.ts'
import { FileTooLargeError, toUploadStepError, UploadStepError } from './upload-errors.ts'
import { bytesToMegabytes, classifyUploadFailure, uploadRefCode } from './upload-failure.ts'

class PhotoTooLargeError extends FileTooLargeError {}

const refusal = (status: number, body?: unknown) =>
  toUploadStepError('record', new HttpError('refused', { status, data: body }))

it.each([
  ['a rule of the caller', new PhotoTooLargeError(), 'tooLarge', null],
  ['any other error', new Error('?'), 'server', null],
  ['nothing at all', undefined, 'server', null],
  ['no permission at init', new UploadStepError('init', 403), 'forbidden', 'init-403'],
  ['no permission to store the id', refusal(403), 'forbidden', 'record-403'],
  ['no answer', toUploadStepError('record', new HttpError('lost')), 'offline', 'record-net'],
  ['too much', refusal(413), 'tooLarge', 'record-413'],
  ['a type', refusal(415), 'type', 'record-415'],
  ['a page of a proxy', refusal(400, '<h1>Bad request</h1>'), 'server', 'record-400'],
  [
    'a reason in details',
    refusal(400, { details: { reason: 'AVATAR_KIND_NOT_ADMITTED' } }),
    'type',
    'record-400-AVATAR_KIND_NOT_ADMITTED',
  ],
  ['words on size', refusal(422, { message: 'File Exceeds the limit' }), 'tooLarge', 'record-422'],
  ['a limit in words', refusal(422, { message: 'at most 10MB' }), 'tooLarge', 'record-422'],
  ['words on type', refusal(422, { message: 'file must be an image' }), 'type', 'record-422'],
  ['a kind in words', refusal(400, { message: 'must be a photo, not pdf' }), 'type', 'record-400'],
  [
    'the account service',
    toUploadStepError('record', new QuorelAuthError(500, { code: 'X' }, true)),
    'server',
    'record-500',
  ],
])('classifies %s', (_what, error, cause, reference) => {
  const failure = classifyUploadFailure(error)
  expect([failure.cause, uploadRefCode(failure)]).toEqual([cause, reference])
})

it('names limits in whole megabytes', () => {
  expect([10, 2.5].map((mb) => bytesToMegabytes(mb * 1024 * 1024))).toEqual([10, 3])
})
