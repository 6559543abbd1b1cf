import type { QueryKey } from '@tanstack/react-query'
import { answerWithin, systemClock } from '../page/clock.ts'
import { queryClient } from './query-client.ts'

/** How long a screen waits for what only adds to it. */
const PATIENCE_MS = 3000

type Promises<Values> = { [Name in keyof Values]: Promise<Values[Name]> }

/**
 * Reads the main thing of a screen together with its `sides`, which never fail. One silent service must not
 * hold up the others: the answer then has in its place what an earlier one has brought, or says `without`, and
 * what comes late joins what is held.
 */
export async function readWithSides<Main extends object, Sides extends object>(
  queryKey: QueryKey,
  main: Promise<Main>,
  sides: Promises<Sides>,
  without: Sides,
): Promise<Main & Sides> {
  const found: Partial<Sides> = {}
  let told: (Main & Sides) | null = null

  async function take<Name extends keyof Sides>(name: Name): Promise<void> {
    const value = await sides[name]
    if (!told) {
      found[name] = value
      return
    }
    const now = { ...told, [name]: value }
    // Another answer may be shown by now, which has read this anew.
    queryClient.setQueryData<Main & Sides>(queryKey, (held) => (held === told ? now : held))
    told = now
  }

  const names = Object.keys(sides) as (keyof Sides)[]
  const all = Promise.all(names.map(take))
  const [known] = await Promise.all([main, answerWithin(systemClock, PATIENCE_MS, all)])
  const held = queryClient.getQueryData<Main & Sides>(queryKey)
  told = { ...without, ...held, ...known, ...found }
  return told
}
