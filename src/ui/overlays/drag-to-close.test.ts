import { expect, test } from 'vitest'
import { closesAfterDrag } from './drag-to-close.ts'

test.each([
  ['dragged far, slowly', { offset: 150, speed: 0 }, true],
  ['flicked', { offset: 30, speed: 1 }, true],
  ['dragged a little', { offset: 100, speed: 0.2 }, false],
  ['touched by a trembling finger', { offset: 5, speed: 2 }, false],
  ['moved fast, then held', { offset: 100, speed: 2, rested: 300 }, false],
  ['pushed back', { offset: 100, speed: -1 }, false],
])('a panel that was %s', (_how, drag, closes) => {
  expect(closesAfterDrag({ size: 400, rested: 0, ...drag })).toBe(closes)
})
