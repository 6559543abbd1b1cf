/*
 * Runs bottomClearance against a faked window, document and ResizeObserver, and reads the result
 * from a map that stands in for the root element's style.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { bottomClearance } from './bottom-clearance.ts'

afterEach(() => vi.unstubAllGlobals())

it('is what the newest composer covers, and nothing once all have gone', () => {
  const properties = new Map<string, string>()
  const style = {
    setProperty: (name: string, value: string) => properties.set(name, value),
    removeProperty: (name: string) => properties.delete(name),
  }
  const page = Object.assign(new EventTarget(), { innerHeight: 800 })
  vi.stubGlobal('window', page)
  vi.stubGlobal('document', { documentElement: { style } })
  vi.stubGlobal(
    'ResizeObserver',
    class {
      observe: () => void
      constructor(tell: () => void) {
        // Observing measures at once, as a real observer soon reports the first size.
        this.observe = tell
      }
      disconnect() {}
    },
  )
  const composerAt = (top: number) =>
    ({ getBoundingClientRect: () => ({ top }) }) as unknown as HTMLElement
  const clearance = () => properties.get('--qu-bottom-clearance')

  // 800 - 739.6 is 60.4, rounded to 60.
  const removeFirst = bottomClearance.register(composerAt(739.6))
  expect(clearance()).toBe('60px')
  // The newest counts alone: 800 - 900 is below zero, so 0.
  const removeSecond = bottomClearance.register(composerAt(900))
  expect(clearance()).toBe('0px')
  page.innerHeight = 1000
  page.dispatchEvent(new Event('resize'))
  expect(clearance()).toBe('100px')
  // The first counts again, at the new height: 1000 - 739.6 gives 260.
  removeSecond()
  expect(clearance()).toBe('260px')
  removeFirst()
  expect(clearance()).toBeUndefined()
})
