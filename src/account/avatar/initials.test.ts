/*
 * Shows how spaces, a hyphen, Persian letters and a blank name are shortened.
 */
import { expect, it } from 'vitest'
import { initialsOf } from './initials.ts'

it.each([
  ['  north   wind ', 'nw'],
  ['left-hand', 'l'],
  ['باغ سبز', 'ب'],
  ['   ', ''],
])('shortens %j to %j', (name, initials) => {
  expect(initialsOf(name)).toBe(initials)
})
