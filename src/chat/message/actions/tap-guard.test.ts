/*
 * Checks the tap guard with times passed in as numbers, so that no test has to wait.
 */
import { expect, it } from 'vitest'
import { createTapGuard } from './tap-guard.ts'

it('lets a second tap through once something has changed, or time has passed', () => {
  const accept = createTapGuard()
  // Two separate objects, though equal in content: the guard compares by identity.
  const [before, after] = [[], []]
  expect(accept(0, before)).not.toBeNull()
  expect(accept(2999, before)).toBeNull()
  expect(accept(2999, after)).not.toBeNull()
  // 5999 - 2999 is 3000, which is no longer below the limit, so the unchanged value passes.
  expect(accept(5999, after)).not.toBeNull()
})

it('forgets a tap that failed, but not a later one', () => {
  const accept = createTapGuard()
  const shown = {}
  const first = accept(0, shown)
  first?.()
  expect(accept(1, shown)).not.toBeNull()
  // The tap at 1 has replaced the first one, so this late call must leave it in force.
  first?.()
  expect(accept(2, shown)).toBeNull()
})
