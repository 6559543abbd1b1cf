import { expect, it } from 'vitest'
import { textDirectionOf } from './text-direction.ts'

it.each([
  ['«سلام» Nika', 'rtl'],
  ['۱۲: שלום', 'rtl'],
  ['12 – Hello سلام', 'ltr'],
  ['👍 123', undefined],
])('reads %j in its own direction', (text, direction) => {
  expect(textDirectionOf(text)).toBe(direction)
})
