interface Item {
  id: string
}

/**
 * For a write that adds to a list: how it finds its item there. `isOwn` tells that from what others may
 * add in the same moment.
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
