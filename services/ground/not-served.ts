import type { Service } from './service.ts'

/** Whether a call that found no route is one that the real services would answer. */
export const isKnownButNotServed = (path: string, services: readonly Service[]): boolean =>
  services.some(({ base, unfinished = [] }) =>
    unfinished.some((start) => path.startsWith(base + start)),
  )
