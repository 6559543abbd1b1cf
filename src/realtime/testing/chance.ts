/** Chance that repeats itself for the same seed. */
export function createChance(seed: number) {
  let state = seed >>> 0

  /** A number from 0 up to 1. */
  function next(): number {
    state = (state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }

  const between = (least: number, most: number) => least + Math.floor(next() * (most - least + 1))
  const pick = <Item>(items: readonly Item[]): Item | undefined =>
    items[between(0, items.length - 1)]

  return {
    between,
    pick,
    /** Does one of these things; the number tells how often, compared with the others. */
    doOne(things: readonly (readonly [weight: number, run: () => void])[]): void {
      const total = things.reduce((sum, [weight]) => sum + weight, 0)
      let rest = next() * total
      for (const [weight, run] of things) {
        rest -= weight
        if (rest < 0) {
          run()
          return
        }
      }
    },
  }
}

export type Chance = ReturnType<typeof createChance>
