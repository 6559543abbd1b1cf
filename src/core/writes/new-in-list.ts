import type { Sought } from './write.ts'

interface Item {
  id: string
}

/**
 * How a write that adds to a list finds its item there: it was not listed before, and `isOwn` tells it from what
 * others may add in the same moment.
 */
export const newInList = <One extends Item>(
  read: () => Promise<One[]>,
  isOwn: (item: One) => boolean,
) => ({
  known: async () => (await read()).map(({ id }) => id),
  find: async ({ known, beyond }: Sought<string[]>) =>
    (await read()).filter((one) => !known.includes(one.id) && isOwn(one))[beyond] ?? null,
})
