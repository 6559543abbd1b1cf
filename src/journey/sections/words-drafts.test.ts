import { afterEach, expect, test, vi } from 'vitest'
import { isPageHeld } from '#core/page/hold-page.ts'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import type { Outcome } from '../reads-and-writes.ts'
import {
  changeDraft,
  closeUntouchedDrafts,
  openDraft,
  saveDraft,
  useWordsDrafts,
} from './words-drafts.ts'

const signOut = () => signOutRegistry.runNow('stores')
const values = () => useWordsDrafts.getState().drafts.map(({ value }) => value)

afterEach(signOut)

test('only a form with words in it holds the page and outlasts its section', () => {
  openDraft('calms', vi.fn())
  openDraft('likes', vi.fn())
  expect(isPageHeld()).toBe(false)
  changeDraft('calms', { value: 'A bath' })
  closeUntouchedDrafts()
  expect([values(), isPageHeld()]).toEqual([['A bath'], true])
  signOut()
  expect([values(), isPageHeld()]).toEqual([[], false])
})

test('a save from before a sign-out does not close the form of the next person', async () => {
  let answer = (_: Outcome) => {}
  openDraft('calms', () => new Promise((resolve) => (answer = resolve)))
  changeDraft('calms', { value: 'A bath' })
  const late = saveDraft('calms')
  signOut()
  openDraft('calms', vi.fn())
  changeDraft('calms', { value: 'A story' })
  answer('saved')
  expect([await late, values()]).toEqual([null, ['A story']])
})
