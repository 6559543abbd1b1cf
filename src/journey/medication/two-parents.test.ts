import { expect, it } from 'vitest'
import { runMedicine } from './testing/medicine-run.ts'

const { MEDICINE_SEEDS = '15', MEDICINE_SEED } = process.env

/** `MEDICINE_SEEDS=500` runs more seeds; `MEDICINE_SEED=17` repeats one, and tells its steps. */
const seeds = MEDICINE_SEED
  ? [Number(MEDICINE_SEED)]
  : Array.from({ length: Number(MEDICINE_SEEDS) }, (_, index) => index + 1)

it.each(seeds)(
  'two parents change one medicine, and nothing is stored or said that they did not press: seed %i',
  async (seed) => {
    const { faults, steps } = await runMedicine(seed)
    expect(faults, MEDICINE_SEED && steps.join('\n')).toEqual([])
  },
  60_000,
)
