import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { isPageHeld } from '#core/page/hold-page.ts'
import type { EvidencePiece } from '../care-plan/records.ts'
import { removeEvidence, sendEvidence, watchEvidence } from './transfers.ts'

const { upload, api, session } = vi.hoisted(() => ({
  upload: vi.fn(),
  api: { attach: vi.fn(), list: vi.fn(), remove: vi.fn() },
  session: { person: 0 },
}))
vi.mock('../care-plan/evidence-files.ts', () => ({ uploadEvidenceFile: upload }))
vi.mock('../care-plan/plan-api.ts', () => ({ evidenceApi: api }))
vi.mock('#core/session/same-person.ts', () => ({
  samePersonCheck() {
    const { person } = session
    return () => session.person === person
  },
}))

const TASK = { childRef: 'journey:p', itemId: 'task' }
const piece = (objectId: string) => ({ objectId }) as EvidencePiece
const send = () => sendEvidence(TASK, new File([], 'a.png'), 'image')

function card(...ids: string[]) {
  let pieces = ids.map(piece)
  const onPieces = (changed: (old: EvidencePiece[]) => EvidencePiece[]) => {
    pieces = changed(pieces)
  }
  onTestFinished(watchEvidence(TASK.itemId, { onPieces, onChanged() {} }))
  return () => pieces.map(({ objectId }) => objectId)
}

beforeEach(() => {
  vi.resetAllMocks()
  upload.mockResolvedValue({ objectId: 'new' })
  api.attach.mockResolvedValue(piece('new'))
  api.remove.mockResolvedValue(undefined)
})

test('a piece removed during an upload stays away, and the page is held until the end', async () => {
  const shown = card('old', 'kept')
  api.attach.mockImplementation(async () => {
    await removeEvidence(TASK, 'old')
    expect(isPageHeld()).toBe(true)
    return piece('new')
  })
  expect(await send()).toBe('sent')
  expect([shown(), isPageHeld()]).toEqual([['kept', 'new'], false])
})

test('a card that came later and has read the piece already shows it once', async () => {
  const sending = send()
  const shown = card('new')
  await sending
  expect(shown()).toEqual(['new'])
})

test('nothing is attached under the token of the next person', async () => {
  const sending = send()
  session.person++
  expect(await sending).toBeNull()
  expect(api.attach).not.toHaveBeenCalled()
})

test.each([
  { stored: ['old'], isGone: false, calls: 1 },
  { stored: [], isGone: true, calls: 2 },
])('an unanswered removal goes by what is stored: $stored', async ({ stored, isGone, calls }) => {
  const shown = card('old')
  api.remove.mockRejectedValueOnce(new Error('no answer'))
  api.list.mockResolvedValue(stored.map(piece))
  expect(await removeEvidence(TASK, 'old')).toBe(isGone)
  expect(shown()).toEqual(stored)
  expect(api.remove).toHaveBeenCalledTimes(calls)
})
