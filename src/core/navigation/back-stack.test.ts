import { expect, test } from 'vitest'
import { pushOverlayCloser, topOverlayCloser } from './back-stack.ts'

test('one step back is for the newest overlay, in whatever order they go', () => {
  const stay = () => {}
  const close = () => {}
  const removeBusySheet = pushOverlayCloser(stay)
  const removeDialog = pushOverlayCloser(close)
  const removeLock = pushOverlayCloser(stay)

  removeBusySheet()
  removeBusySheet()
  expect(topOverlayCloser()).toBe(stay)
  removeLock()
  expect(topOverlayCloser()).toBe(close)
  removeDialog()
  expect(topOverlayCloser()).toBeUndefined()
})
