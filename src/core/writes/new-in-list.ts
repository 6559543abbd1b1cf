interface Item {
  id: string
}

/**
 * How a write that adds to a list finds its item there. `isOwn` tells that item from what others may add in
 * the same moment.
 */
export function newInList<One extends Item>(
  read: () => Promise<One[]>,
  isOwn: (item: One) => boolean,
) {
  return {
    known: async () => (await read()).map(({ id }) => id),
    find: async (known: string[]) =>
      (await read()).find((one) => !known.includes(one.id) && isOwn(one)) ?? null,
  }
}
