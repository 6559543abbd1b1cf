import { answeredStatusOf } from '../http/failure.ts'
import { answerWithin, systemClock } from '../page/clock.ts'

interface Item {
  id: string
}

/** How long a press waits to learn what stood before. */
const PATIENCE_MS = 3000

/**
 * For `known`, where a read that is silent or refused must not keep the write from being sent: `otherwise` is
 * then taken to have stood before. Without a network nothing is sent.
 */
export async function soonKnown<Known>(known: Promise<Known>, otherwise: Known): Promise<Known> {
  const read = known.catch((failure: unknown) => {
    if (answeredStatusOf(failure) === null) throw failure
    return otherwise
  })
  return (await answerWithin(systemClock, PATIENCE_MS, read)) ?? otherwise
}

/**
 * How a write that adds to a list finds its item there. `isOwn` tells that item from what others may add in
 * the same moment. With `isOlderAsGood`, nobody waits long to tell it from an older one.
 */
export function newInList<One extends Item>(
  read: () => Promise<One[]>,
  isOwn: (item: One) => boolean,
  { isOlderAsGood = false } = {},
) {
  const idsBefore = async () => (await read()).map(({ id }) => id)
  return {
    known: () => (isOlderAsGood ? soonKnown(idsBefore(), []) : idsBefore()),
    find: async (known: string[]) =>
      (await read()).find((one) => !known.includes(one.id) && isOwn(one)) ?? null,
  }
}
