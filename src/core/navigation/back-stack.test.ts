import { expect, test } from 'vitest'
import {
  isSteppingBack,
  pushOverlayCloser,
  stepBackFromOverlay,
  topOverlayCloser,
} from './back-stack.ts'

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

test('an overlay can tell the back button from a press or Escape', () => {
  const asked: boolean[] = []
  const remove = pushOverlayCloser(() => asked.push(isSteppingBack()))
  expect(stepBackFromOverlay()).toBe(true)
  topOverlayCloser()?.()
  remove()
  expect(stepBackFromOverlay()).toBe(false)
  expect(asked).toEqual([true, false])
})
