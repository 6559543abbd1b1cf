import { afterEach, expect, test, vi } from 'vitest'
import { followPulls } from './pull-to-refresh.ts'

/** As much of an element as a pull looks at. */
class FakeElement extends EventTarget {
  scrollTop = 0
  parentElement: FakeElement | null = null
  isInDialog = false
  closest() {
    return this.isInDialog ? this : null
  }
}

type Point = [x: number, y: number]

function setUp() {
  vi.stubGlobal('document', { scrollingElement: { scrollTop: 0 } })
  const element = new FakeElement()
  const shown: { pull: number; phase: string }[] = []
  let finish = () => {}
  const refresh = vi.fn(
    () =>
      new Promise<void>((_resolve, reject) => {
        finish = () => reject(new Error('No answer'))
      }),
  )
  followPulls(element as unknown as HTMLElement, refresh, (state) => shown.push(state))

  const touch = (type: string, ...fingers: Point[]) => {
    const touches = fingers.map(([clientX, clientY]) => ({ clientX, clientY }))
    const event = Object.assign(new Event(type, { cancelable: true }), { touches })
    element.dispatchEvent(event)
    return event
  }
  const pull = (...moves: Point[]) => {
    touch('touchstart', [0, 0])
    const last = moves.map((point) => touch('touchmove', point)).pop()
    touch('touchend')
    return last
  }
  return { element, shown, refresh, touch, pull, finish: () => finish() }
}

afterEach(() => vi.unstubAllGlobals())

test.each([
  { travel: 8, pull: 0, refreshes: 0 },
  { travel: 150, pull: 71, refreshes: 0 },
  { travel: 152, pull: 72, refreshes: 1 },
  { travel: 400, pull: 112, refreshes: 1 },
])('a finger that travels $travel px pulls $pull px', ({ travel, pull, refreshes }) => {
  const page = setUp()
  page.pull([0, travel])
  expect(Math.max(...page.shown.map((state) => state.pull))).toBe(pull)
  expect(page.refresh).toHaveBeenCalledTimes(refreshes)
})

test.each<[string, (page: ReturnType<typeof setUp>) => void]>([
  [
    'below the top of the page',
    () => vi.stubGlobal('document', { scrollingElement: { scrollTop: 1 } }),
  ],
  ['below the top of a list', ({ element }) => Object.assign(element, { scrollTop: 1 })],
  ['in a dialog', ({ element }) => Object.assign(element, { isInDialog: true })],
])('nothing is pulled %s', (_where, arrange) => {
  const page = setUp()
  arrange(page)
  const last = page.pull([0, 200])
  expect(page.refresh).not.toHaveBeenCalled()
  expect(last?.defaultPrevented, 'the page scrolls as usual').toBe(false)
})

test('a sideways start, an upward start and a second finger are no pull', () => {
  const page = setUp()
  page.pull([20, 10], [20, 200])
  page.pull([0, -9], [0, 200])
  page.touch('touchstart', [0, 0], [50, 0])
  page.touch('touchmove', [0, 200], [50, 200])
  page.touch('touchend')
  expect(page.refresh).not.toHaveBeenCalled()
})

test('the indicator stays until the refresh has ended, whatever is touched, even if it fails', async () => {
  const page = setUp()
  page.pull([0, 200])
  page.pull([0, 200])
  page.pull()
  expect(page.refresh).toHaveBeenCalledTimes(1)
  expect(page.shown.slice(-1)).toEqual([{ pull: 72, phase: 'refreshing' }])

  page.finish()
  await vi.waitFor(() => expect(page.shown.slice(-1)).toEqual([{ pull: 0, phase: 'idle' }]))
  page.pull([0, 200])
  expect(page.refresh).toHaveBeenCalledTimes(2)
})
