import { SAME_ORIGIN_BASES } from './config.ts'
import type { Service } from './service.ts'

/** Where the real services answer. Each line holds only while no route here lies under it. */
const NOT_BEGUN = [`${SAME_ORIGIN_BASES.finance}/`]

/** Whether a call that found no route is one that the real services would answer. */
export function isKnownButNotServed(path: string, services: readonly Service[]): boolean {
  const served = services.flatMap(({ base, routes }) => routes.map((one) => base + one.path))
  return [
    ...NOT_BEGUN.filter((start) => !served.some((address) => address.startsWith(start))),
    ...services.flatMap(({ base, unfinished = [] }) => unfinished.map((start) => base + start)),
  ].some((start) => path.startsWith(start))
}
