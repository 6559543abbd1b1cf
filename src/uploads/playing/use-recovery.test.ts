/*
 * Replays steps through the reducer alone, without React, and checks the state they lead to.
 */
import { expect, test } from 'vitest'
import { afterStep, firstTry, type Recovery } from './use-recovery.ts'

type Step = Parameters<typeof afterStep>[1]
const error: Step = { type: 'error', canRecover: true }
const answer = (url: string | null): Step => ({ type: 'answer', url })
const after = (...steps: Step[]): Recovery => steps.reduce(afterStep, firstTry('old'))

test('a source is recovered by itself once, and again after each retry', () => {
  expect(after(error)).toMatchObject({ phase: 'recovering' })
  // The second error comes while recovering and is ignored, so the answer still leads to the first
  // new attempt.
  expect(after(error, error, answer('new'))).toMatchObject({
    phase: 'shown',
    url: 'new',
    attempt: 1,
  })
  expect(after(error, answer('new'), error)).toMatchObject({ phase: 'failed' })

  // A null answer fails the recovery, but ends a retry with the old address and hasRecovered
  // cleared.
  const retried = after(error, answer(null), { type: 'retry' }, answer(null))
  expect(retried).toMatchObject({ phase: 'shown', url: 'old', attempt: 1 })
  expect(afterStep(retried, error)).toMatchObject({ phase: 'recovering' })
})

test('without a way to recover it fails at once', () => {
  expect(after({ type: 'error', canRecover: false })).toMatchObject({ phase: 'failed' })
})
