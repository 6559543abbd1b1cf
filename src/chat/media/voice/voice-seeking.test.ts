import { expect, test } from 'vitest'
import { seekRatioAfterKey, seekRatioAt } from './voice-seeking.ts'

const box = { left: 100, right: 300, width: 200 }

test('a press means the same place in the sound, from whichever side it is drawn', () => {
  expect(seekRatioAt(280, box, false)).toBe(0.9)
  expect(seekRatioAt(280, box, true)).toBe(0.1)
  expect(seekRatioAt(99, box, false)).toBeNull()
  expect(seekRatioAt(0, { left: 0, right: 0, width: 0 }, true)).toBeNull()
})

test.each([
  ['ArrowRight', 9.8, 10, 1],
  ['ArrowLeft', 0.3, 10, 0],
  ['ArrowLeft', 5, 10, 0.45],
  ['ArrowRight', 0, 0, null],
  ['Enter', 5, 10, null],
])('%s at %s of %s seconds goes to %s', (key, position, duration, ratio) => {
  expect(seekRatioAfterKey(key, position, duration)).toBe(ratio)
})
