import { afterEach, expect, test, vi } from 'vitest'
import { focusedTextField } from '#core/navigation/back-stack.ts'
import { deriveKeyboardState, subscribeKeyboard } from './keyboard.ts'

vi.mock('#core/navigation/back-stack.ts', () => ({ focusedTextField: vi.fn() }))
afterEach(() => vi.unstubAllGlobals())

const PAGE = { typing: true, baseline: 800, viewportOffsetTop: 0, layoutHeight: 800 }

test.each([
  ['119 px less is a bar of the browser', { viewportHeight: 681 }, false, 0],
  ['120 px less is a keyboard', { viewportHeight: 680 }, true, 120],
  ['nobody types', { viewportHeight: 400, typing: false }, false, 0],
  ['the page was moved up behind it', { viewportHeight: 499.6, viewportOffsetTop: 100 }, true, 200],
  ['the page itself became smaller', { viewportHeight: 500, layoutHeight: 500 }, true, 0],
])('%s', (_case, measured, open, overlap) => {
  expect(deriveKeyboardState({ ...PAGE, ...measured })).toEqual({ open, overlap })
})

test('listeners hear of the keyboard, but not of a phone that is turned', () => {
  const viewport = Object.assign(new EventTarget(), { height: 800, offsetTop: 0 })
  const page = { innerWidth: 400, innerHeight: 800, visualViewport: viewport }
  vi.stubGlobal('window', Object.assign(new EventTarget(), page))
  vi.stubGlobal('document', new EventTarget())
  const resize = (size: Partial<typeof page>, height: number) => {
    Object.assign(window, size)
    viewport.height = height
    viewport.dispatchEvent(new Event('resize'))
  }
  const listener = vi.fn()
  const stop = subscribeKeyboard(listener)

  vi.mocked(focusedTextField).mockReturnValue({} as HTMLElement)
  resize({ innerWidth: 800, innerHeight: 400 }, 400)
  expect(listener).not.toHaveBeenCalled()
  resize({}, 200)
  expect(listener).toHaveBeenCalledTimes(1)
  resize({}, 400)
  expect(listener).toHaveBeenCalledTimes(2)

  stop()
  resize({}, 200)
  expect(listener).toHaveBeenCalledTimes(2)
})
