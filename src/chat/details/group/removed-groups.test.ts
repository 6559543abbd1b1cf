/*
 * Checks the stored list of removed groups, its limit, its order and its reading of damaged text,
 * with a map in place of the browser's storage.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import {
  forgetRemovedGroup,
  isRemovedGroup,
  readRemovedGroups,
  rememberRemovedGroup,
} from './removed-groups.ts'

const stored = new Map<string, string>()

beforeEach(() => {
  stored.clear()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem: (key: string, value: string) => stored.set(key, value),
  })
})

it('remembers the last fifty, each once', () => {
  // This makes 51 groups, g0 to g50, so the oldest, g0, falls out.
  for (let group = 0; group <= 50; group++) rememberRemovedGroup(`g${group}`)
  // A group that is already listed moves to the end, and the length stays 50.
  rememberRemovedGroup('g7')
  expect(readRemovedGroups()).toHaveLength(50)
  expect(readRemovedGroups().slice(-2)).toEqual(['g50', 'g7'])
  expect(isRemovedGroup('g0')).toBe(false)
  forgetRemovedGroup('g7')
  expect(isRemovedGroup('g7')).toBe(false)
})

// An object or broken JSON gives an empty list; from an array the texts are kept and the number is
// dropped.
it.each(['{"a":1}', 'nonsense', '[1,"g"]'])('reads what it can of %s', (text) => {
  stored.set('quorel_removed_groups', text)
  expect(readRemovedGroups()).toEqual(text.includes('g"') ? ['g'] : [])
})
