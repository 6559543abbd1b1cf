/*
 * Tests the evidence rules, the upload, the deletion and the measuring of a video without a server
 * or a player. `apiClient` is spied on and answers from a scripted service, the transfer of the
 * file is mocked, and a plain object plays the video element.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { apiClient } from '#core/http/api-client.ts'
import { isPageHeld } from '#core/page/hold-page.ts'
import { putUploadWithProgress } from '#uploads/sending/put-with-progress.ts'
import { scriptedService } from '../testing/scripted-service.ts'
import { deleteEvidenceObject, uploadEvidenceFile, videoDurationOf } from './evidence-files.ts'
import { checkEvidenceFile } from './evidence-rules.ts'

vi.mock('#uploads/sending/put-with-progress.ts')

// The spies, the stubbed `document` and the fake timers are global, and would leak into the next
// test.
afterEach(() => {
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

const MIB = 1024 * 1024

// The first row breaks the type rule too, and shows that the count is checked first. Exactly 10
// MiB and exactly 120 s pass, while one more of either is refused. Audio of 600 s passes, since
// the limit on length is for videos.
test.each([
  ['a.txt', 'text/plain', 1, 5, null, { reason: 'tooMany', max: 5 }],
  ['a.txt', 'text/plain', 1, 4, null, { reason: 'type' }],
  ['a', 'IMAGE/HEIC', 10 * MIB, 0, null, null],
  ['a.mp4', 'image/png', 10 * MIB + 1, 0, null, { reason: 'tooLarge', kind: 'image', maxMb: 10 }],
  ['a.b.MOV', '', 1, 0, 121, { reason: 'tooLong', maxSeconds: 120 }],
  ['a.mov', '', 100 * MIB, 0, 120, null],
  ['a.mp4', 'video/mp4', 1, 0, null, null],
  ['a.m4a', '', 1, 0, 600, null],
])(
  'checks %s of type "%s", %i bytes, after %i, %s s',
  (name, type, size, count, seconds, refusal) => {
    expect(checkEvidenceFile({ name, type, size }, count, seconds)).toEqual(refusal)
  },
)

test('evidence goes up as the file itself, for its task, and holds the page', async () => {
  const slot = { attachmentId: 'o', uploadUrl: 'https://store.test/o', requiredHeaders: {} }
  const { http, calls } = scriptedService([200, slot], [200])
  vi.spyOn(apiClient, 'post').mockImplementation(http.post)
  const file = new File(['abc'], 'a.png', { type: 'image/png' })
  const progress = vi.fn()
  const upload = uploadEvidenceFile(file, 'journey:p1', 'i', 'image', progress)
  // Asked before the upload is awaited: the hold must begin with the call itself.
  expect(isPageHeld()).toBe(true)
  expect(await upload).toEqual({ objectId: 'o' })
  expect(calls[0]?.body).toMatchObject({
    namespace: 'care-evidence',
    conversationId: 'care-evidence:journey:p1',
    childRef: 'journey:p1',
    planItemId: 'i',
  })
  const [, , headers, sent] = vi.mocked(putUploadWithProgress).mock.calls[0] ?? []
  expect(headers).toEqual({ 'Content-Type': 'image/png' })
  expect(sent).toBe(file)
  expect(progress).toHaveBeenLastCalledWith(100)
})

test('a file that is gone counts as deleted', async () => {
  vi.spyOn(apiClient, 'delete').mockImplementation(scriptedService([404], [500]).http.delete)
  await deleteEvidenceObject('o')
  await expect(deleteEvidenceObject('o')).rejects.toThrow('evidence delete failed (500)')
})

test.each([
  ['onloadedmetadata', 12.5, 12.5],
  ['onloadedmetadata', Number.POSITIVE_INFINITY, null],
  ['onerror', 12.5, null],
  ['nothing', 12.5, null],
])('the length of a video after %s with %d s', async (event, duration, seconds) => {
  vi.useFakeTimers()
  const handlers: Record<string, () => void> = {}
  // `createElement` gives out `handlers` itself, so the callbacks set by `videoDurationOf` land
  // there and can be called by name.
  vi.stubGlobal('document', { createElement: () => Object.assign(handlers, { duration }) })
  const release = vi.spyOn(URL, 'revokeObjectURL')
  const length = videoDurationOf(new Blob())
  handlers[event]?.()
  // Ends the `nothing` case by its time limit. In the others the timer was cleared, so the address
  // is still released once.
  vi.advanceTimersByTime(5000)
  expect(await length).toBe(seconds)
  expect(release).toHaveBeenCalledOnce()
})
