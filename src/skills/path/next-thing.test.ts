/*
 * Checks what Today puts first, with days written as strings of branch letters. A helper turns
 * each day into the arguments of `nextThing` and shortens the answer to a kind and a letter.
 */
import { expect, test } from 'vitest'
import type { BranchOverview, NextStep, PlanPractice } from '../api/records.ts'
import { nextThing } from './next-thing.ts'

/** Each letter is a branch; the overview has "a", "b" and "c". */
interface Day {
  steps?: string
  practised?: string
  searching?: string
  pending?: string
}

function chosenOn({ steps = '', practised = '', searching = '', pending = '' }: Day) {
  const today = {
    nextSteps: [...steps].map((branchKey) => ({ branchKey }) as NextStep),
    practices: [...practised].map((branchKey) => ({ branchKey }) as PlanPractice),
  }
  const branches = [...'abc'].map(
    (branch) =>
      ({ branch, started: true, searching: searching.includes(branch) }) as BranchOverview,
  )
  // A string is iterable, so the set gets single letters: "ab" becomes "a" and "b".
  const next = nextThing(today, branches, new Set(pending))
  return next && `${next.kind} ${next.kind === 'step' ? next.step.branchKey : next.branch}`
}

// In the second row "b" wins because it comes before "c" among the steps; the order of `practised`
// does not count.
test.each<[Day, string | null]>([
  [{ steps: 'ba' }, 'step b'],
  [{ steps: 'abc', practised: 'cb' }, 'step b'],
  [{ steps: 'ab', practised: 'a', pending: 'a' }, 'step b'],
  [{ steps: 'ab', practised: 'b', pending: 'ab', searching: 'c' }, 'oneMore b'],
  [{ steps: 'ab', searching: 'a' }, 'step b'],
  [{ steps: 'cb', searching: 'bc' }, 'searching b'],
  [{ steps: 'bc', searching: 'bc', pending: 'c' }, 'oneMore c'],
  [{ steps: 'x', pending: 'x' }, 'step x'],
  [{ pending: 'a' }, null],
])('today begins with the right thing: %j', (day, chosen) => {
  expect(chosenOn(day)).toBe(chosen)
})
