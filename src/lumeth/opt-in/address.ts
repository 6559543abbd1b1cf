import { wasRefused } from '#core/http/failure.ts'
import { type Clock, systemClock } from '#core/page/clock.ts'
import { isSameContent } from '#core/page/same-content.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { CannotTellError } from '#core/writes/press.ts'
import { type LumethClient, lumethApi } from '../api/lumeth-api.ts'
import type { LocationChoice, LumethOptIn } from '../api/records.ts'

/** After so long, a request that got no answer can no longer arrive. */
const LAST_ARRIVAL_MS = 120_000

interface Options {
  api: Pick<LumethClient, 'setLocation' | 'deleteLocation' | 'lumeth' | 'setLumeth'>
  clock: Clock
  samePersonCheck(): () => boolean
}

/**
 * Saves where families live. The service must hold no address of a family that takes no part. But one that
 * got no answer may arrive after it was deleted, or after the family has withdrawn.
 */
export function createAddresses({ api, clock, samePersonCheck }: Options) {
  /** The last press, by child. */
  const presses = new Map<string, symbol>()
  /** What got no answer, by child, and may have arrived after what was saved since. */
  const lost = new Map<string, { location: LocationChoice; until: number }[]>()

  async function store(personId: string, location: LocationChoice): Promise<void> {
    const others = (lost.get(personId) ?? []).filter(
      (one) => one.until > clock.now() && !isSameContent(one.location, location),
    )
    try {
      await api.setLocation(personId, location)
      lost.set(personId, others)
    } catch (failure) {
      const own = { location, until: clock.now() + LAST_ARRIVAL_MS }
      lost.set(personId, wasRefused(failure) ? others : [...others, own])
      throw failure
    }
  }

  /** No service tells which address it holds. */
  const isOther = (personId: string) => (lost.get(personId) ?? []).length > 0

  /** Deletes the address of a family that takes no part. */
  async function tidy(personId: string, isCurrent: () => boolean): Promise<LumethOptIn> {
    const optIn = await api.lumeth(personId)
    if (!optIn.enabled && isCurrent()) await api.deleteLocation(personId)
    return optIn
  }

  function tidyOnceMore(personId: string, isCurrent: () => boolean): void {
    clock.setTimeout(async () => {
      if (!isCurrent()) return
      await tidy(personId, isCurrent).catch((failure) => {
        // A device that was offline has deleted nothing yet.
        if (!wasRefused(failure)) tidyOnceMore(personId, isCurrent)
      })
    }, LAST_ARRIVAL_MS)
  }

  /**
   * `joins`: switches peer care on as well. A family that has only moved may have withdrawn meanwhile. Null
   * where nobody could read that.
   */
  async function save(
    personId: string,
    location: LocationChoice,
    joins: boolean,
  ): Promise<LumethOptIn | null> {
    const isSamePerson = samePersonCheck()
    const press = Symbol('press')
    presses.set(personId, press)
    const isCurrent = () => isSamePerson() && presses.get(personId) === press

    let optIn: LumethOptIn | null = null
    let isStored = false
    let failure: unknown = null
    try {
      await store(personId, location)
      isStored = true
      if (joins && isSamePerson()) optIn = await api.setLumeth(personId, true)
    } catch (error) {
      failure = error
    }
    if (!isSamePerson()) throw failure ?? new Error('Somebody else is signed in by now')

    let isTidy = wasRefused(failure) || failure === null
    try {
      optIn ??= await tidy(personId, isCurrent)
    } catch (error) {
      isTidy = false
      if (joins) failure = error
    }
    if (!isTidy || isOther(personId)) tidyOnceMore(personId, isCurrent)
    if (failure && !(isStored && optIn?.enabled)) throw failure
    if (isOther(personId)) throw new Error('An earlier address may take the place of this one')
    return optIn
  }

  return {
    save,
    async findJoined(personId: string): Promise<LumethOptIn | null> {
      const optIn = await api.lumeth(personId)
      if (!optIn.enabled) return null
      if (isOther(personId)) throw new CannotTellError('Another address may stand there')
      return optIn
    },
    reset(): void {
      presses.clear()
      lost.clear()
    },
  }
}

export const addresses = createAddresses({ api: lumethApi, clock: systemClock, samePersonCheck })
onSignOut('stores', addresses.reset)
