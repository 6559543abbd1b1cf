/*
 * Runs the engine once per seed, 1 to 8 by default, and expects an empty list from each run; a
 * single CALL_SEED takes precedence over CALL_SEEDS.
 */
import { beforeAll, expect, it, vi } from 'vitest'
import { runEngine } from './testing/engine-run.ts'

const { CALL_SEEDS = '8', CALL_SEED } = process.env

/** `CALL_SEEDS=200` makes more runs; `CALL_SEED=17` repeats one that failed. */
const seeds = CALL_SEED
  ? [Number(CALL_SEED)]
  : Array.from({ length: Number(CALL_SEEDS) }, (_, index) => index + 1)

beforeAll(() => {
  vi.spyOn(console, 'warn').mockImplementation(() => {})
})

it.each(seeds)(
  'sends only what the screen says, and leaves nothing behind: seed %i',
  async (seed) => {
    expect(await runEngine(seed)).toEqual([])
  },
  60_000,
)
