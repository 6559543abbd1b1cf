/*
 * Runs the two evidence writes through the real write machinery, with the service and the clock
 * replaced. A test sets how the service answers, presses, and compares what the viewer was told,
 * in order. The main concern is the missing answer: what is stored then decides the outcome, and a
 * removal must not be sent twice.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { HttpError } from '#core/http/http-client.ts'
import { createWrites, type Trouble, type Write } from '#core/writes/create-writes.ts'
import { createFakeClock } from '../../../services/testing/fake-clock.ts'
import type { EvidencePiece } from '../care-plan/records.ts'
import { EvidenceError, removingEvidence, sendingEvidence } from './transfers.ts'

/**
 * Vitest moves `vi.mock` above the imports, so the functions that its factories use have to be
 * hoisted too.
 */
const { upload, api } = vi.hoisted(() => ({
  upload: vi.fn(),
  api: { attach: vi.fn(), list: vi.fn(), remove: vi.fn() },
}))
vi.mock('../care-plan/evidence-files.ts', () => ({ uploadEvidenceFile: upload }))
vi.mock('../care-plan/plan-api.ts', () => ({ evidenceApi: api }))

const TASK = { childRef: 'journey:p', itemId: 'task' }
const NO_ANSWER = new HttpError('got no answer')
/**
 * The cast is enough here, since looking for a stored piece compares nothing but `objectId`.
 */
const piece = (objectId: string) => ({ objectId }) as EvidencePiece
const sending = () => sendingEvidence(TASK, { file: new File([], 'a.png'), kind: 'image' })

// The reset comes first, as it also wipes the default answers that are set after it. A one-time
// answer left over from one test cannot reach the next.
beforeEach(() => {
  vi.resetAllMocks()
  vi.spyOn(console, 'warn').mockReturnValue()
  upload.mockResolvedValue({ objectId: 'new' })
  api.attach.mockResolvedValue(piece('new'))
  api.remove.mockResolvedValue(undefined)
})

/**
 * Sets up fresh writes with one viewer, who both watches the key and presses. `told` collects what
 * this viewer hears: 'saved', the failure itself after a refusal, or else the bare reason, such as
 * 'unsure'.
 */
function register() {
  const clock = createFakeClock()
  const writes = createWrites({ clock, isOffline: () => false })
  const told: unknown[] = []
  const viewer = {
    onSaved: () => void told.push('saved'),
    onTrouble: ({ why, failure }: Trouble) => void told.push(why === 'refused' ? failure : why),
  }
  onTestFinished(writes.watch('it', viewer))
  const press = <R, K, W>(one: Write<R, K, W>) => writes.write('it', one, viewer)
  return { clock, writes, told, press }
}

// The upload fails inside `known`, before anything is attached, so even a missing answer is final
// here.
test('a file that could not be stored was not sent, and nothing is looked for', async () => {
  const { told, press } = register()
  upload.mockRejectedValue(NO_ANSWER)
  await press(sending())
  expect(told).toEqual([expect.any(EvidenceError)])
  expect(api.list).not.toHaveBeenCalled()
})

// The attaching gets no answer and the first look at the list fails too, which gives 'unsure'. By
// 3000 ms on the fake clock a later look has found 'new' beside 'old', which gives 'saved'.
test('a file whose place on the task is not known is found there later', async () => {
  const { clock, told, press } = register()
  api.attach.mockRejectedValue(NO_ANSWER)
  api.list.mockRejectedValueOnce(NO_ANSWER).mockResolvedValue([piece('old'), piece('new')])
  await press(sending())
  await clock.advance(3000)
  expect(told).toEqual(['unsure', 'saved'])
})

// The press is not awaited before the reset, so the reset falls between the start of the upload
// and the attaching.
test('nothing is attached under the token of the next person', async () => {
  const { writes, press } = register()
  const pressed = press(sending())
  writes.reset()
  await pressed
  expect(api.attach).not.toHaveBeenCalled()
})

// With nothing stored, `find` gives true and the removal counts as saved. With 'old' still there
// it gives null, so the viewer is unsure and in the end gets the first failure. A second removal
// would succeed, as just the first is rejected, so the count of calls is checked as well.
test.each([
  { stored: [], outcome: ['saved'] },
  { stored: ['old'], outcome: ['unsure', NO_ANSWER] },
])('an unanswered removal goes by what is stored, and is not sent again: $stored', async (row) => {
  const { clock, told, press } = register()
  api.remove.mockRejectedValueOnce(NO_ANSWER)
  api.list.mockResolvedValue(row.stored.map(piece))
  await press(removingEvidence(TASK, 'old'))
  await clock.advance(120_000)
  expect([told, api.remove.mock.calls.length]).toEqual([row.outcome, 1])
})
