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

interface Home {
  press: symbol | null
  /** Addresses that got no answer, and until when they may arrive. */
  lost: { location: LocationChoice; until: number }[]
  /** One of them may have taken the place of what was saved last. No service tells which one it holds. */
  mayBeOther: boolean
}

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
  const homes = new Map<string, Home>()

  function homeOf(personId: string): Home {
    const home = homes.get(personId) ?? { press: null, lost: [], mayBeOther: false }
    homes.set(personId, home)
    return home
  }

  async function store(personId: string, location: LocationChoice): Promise<void> {
    const home = homeOf(personId)
    home.lost = home.lost.filter(({ until }) => until > clock.now())
    try {
      await api.setLocation(personId, location)
      home.mayBeOther = home.lost.some((one) => !isSameContent(one.location, location))
    } catch (failure) {
      const own = { location, until: clock.now() + LAST_ARRIVAL_MS }
      if (!wasRefused(failure)) home.lost.push(own)
      home.mayBeOther = home.lost.length > 0
      throw failure
    }
  }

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
    const home = homeOf(personId)
    const press = Symbol('press')
    home.press = press
    const isCurrent = () => isSamePerson() && home.press === press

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
    if (!isTidy || home.lost.length > 0) tidyOnceMore(personId, isCurrent)
    if (failure && !(isStored && optIn?.enabled)) throw failure
    if (home.mayBeOther) throw new Error('An earlier address may take the place of this one')
    return optIn
  }

  return {
    save,
    async findJoined(personId: string): Promise<LumethOptIn | null> {
      const optIn = await api.lumeth(personId)
      if (!optIn.enabled) return null
      if (homeOf(personId).mayBeOther) throw new CannotTellError('Another address may stand there')
      return optIn
    },
    reset: () => homes.clear(),
  }
}

export const addresses = createAddresses({ api: lumethApi, clock: systemClock, samePersonCheck })
onSignOut('stores', addresses.reset)
