import { expect, test } from 'vitest'
import { shortcutCollapseReducer } from './shortcut-collapse.ts'

/** A chat 2000 px long in a window of 600, read from its middle on. */
const LENGTH = 2000
const WINDOW = 600

function scroll(...tops: number[]): boolean {
  const at = (scrollTop: number, clientHeight = WINDOW) => ({
    scrollTop,
    clientHeight,
    scrollHeight: LENGTH,
  })
  const start = { top: 1000, collapsed: false }
  return tops.reduce((state, top) => shortcutCollapseReducer(state, at(top)), start).collapsed
}

test.each<[string, tops: number[], collapsed: boolean]>([
  ['small steps up add up', [997, 994, 991], true],
  ['a tremble does nothing', [996, 1003, 998], false],
  ['close to the end nothing folds', [1390, 1340], false],
  ['on the way down they are back', [900, 910], false],
  ['at the oldest message they are back', [700, 400, 4], false],
  ['the chat moves by itself', [500], false],
  ['which leaves folded what was', [900, 400], true],
])('%s', (_what, tops, collapsed) => {
  expect(scroll(...tops)).toBe(collapsed)
})

test('a window that grows or shrinks is no scrolling', () => {
  const folded = { top: 1000, height: WINDOW, collapsed: true }
  const resized = { scrollTop: 1100, clientHeight: WINDOW - 60, scrollHeight: LENGTH }
  expect(shortcutCollapseReducer(folded, resized)).toEqual({
    top: 1100,
    height: WINDOW - 60,
    collapsed: true,
  })
})
