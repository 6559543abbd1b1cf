import { afterEach, expect, test } from 'vitest'
import { isPageHeld } from '#core/page/hold-page.ts'
import { signOutRegistry } from '#core/session/on-sign-out.ts'
import {
  changeDraft,
  closeSavedDraft,
  closeUntouchedDrafts,
  openDraft,
  useWordsDrafts,
} from './words-drafts.ts'

const signOut = () => signOutRegistry.runNow('words')
const values = () => useWordsDrafts.getState().drafts.map(({ typed }) => typed.value)

afterEach(signOut)

test('only a form with words in it holds the page and outlasts its section', () => {
  openDraft('calms')
  openDraft('likes')
  expect(isPageHeld()).toBe(false)
  changeDraft('calms', { value: 'A bath' })
  closeUntouchedDrafts()
  expect([values(), isPageHeld()]).toEqual([['A bath'], true])
  signOut()
  expect([values(), isPageHeld()]).toEqual([[], false])
})

test('what was saved closes its form, unless it says something else by then', () => {
  openDraft('calms')
  changeDraft('calms', { value: 'A bath, not too warm' })
  closeSavedDraft('calms', { value: 'A bath' })
  expect(values()).toHaveLength(1)
  closeSavedDraft('calms', { value: 'A bath, not too warm' })
  expect(values()).toHaveLength(0)
})
