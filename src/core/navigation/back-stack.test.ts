import { afterEach, expect, test, vi } from 'vitest'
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

afterEach(() => vi.unstubAllGlobals())

test('on the first page of a tab, the back button of a phone closes one overlay at a press', () => {
  const waiting = new Set<Watcher>()
  class Watcher {
    onclose = () => {}
    constructor() {
      waiting.add(this)
    }
    destroy() {
      waiting.delete(this)
    }
  }
  /** False when the press leaves the app. */
  const pressBack = () => {
    const [watcher] = waiting
    if (watcher) waiting.delete(watcher)
    watcher?.onclose()
    return watcher !== undefined
  }
  vi.stubGlobal('CloseWatcher', Watcher)
  vi.stubGlobal('navigator', { userAgent: 'Mozilla/5.0 (Linux; Android 14; Pixel 8) Chrome/130' })
  vi.stubGlobal('history', { state: { idx: 0 } })

  const open = new Set(['sheet', 'question'])
  const removers = [...open].map((name) =>
    pushOverlayCloser(() => {
      open.delete(name)
      removers.pop()?.()
    }),
  )
  expect(waiting.size).toBe(1)
  expect(pressBack()).toBe(true)
  expect([...open]).toEqual(['sheet'])
  expect(pressBack()).toBe(true)
  expect(open.size).toBe(0)
  expect(pressBack()).toBe(false)

  // Further on, the press is a step through the history, and the router has it.
  vi.stubGlobal('history', { state: { idx: 1 } })
  const remove = pushOverlayCloser(() => {})
  expect(waiting.size).toBe(0)
  remove()
})
