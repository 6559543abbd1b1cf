import { wasRefused } from '#core/http/failure.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { LocationChoice, LumethOptIn, Neighbourhood } from '../api/records.ts'

const SHOWN_AT_ONCE = 30

/** Many phones write Persian with the Arabic kaf and yeh, and without half-spaces. */
const folded = (text: string) =>
  text
    .toLowerCase()
    .replaceAll('\u200c', '')
    .replaceAll('ك', 'ک')
    .replaceAll('ي', 'ی')
    .replace(/\s+/g, ' ')
    .trim()

export function neighbourhoodSearch(all: Neighbourhood[]): (typed: string) => Neighbourhood[] {
  // People type a half-space as nothing, or as a space.
  const names = all.map(({ name }) => [folded(name), folded(name.replaceAll('\u200c', ' '))])
  return (typed) => {
    const wanted = folded(typed)
    return all
      .filter((_, index) => names[index]?.some((name) => name.includes(wanted)))
      .slice(0, SHOWN_AT_ONCE)
  }
}

/** `isUnsure`: the family may have moved, or joined, all the same. */
export class AddressError extends Error {
  override name = 'AddressError'
  readonly isUnsure: boolean

  constructor(isUnsure: boolean) {
    super(isUnsure ? 'The address may have been saved' : 'The address was not saved')
    this.isUnsure = isUnsure
  }
}

/** Stores where the family lives, and switches peer care on. `change`: it had an address before. */
export async function saveAddress(
  personId: string,
  location: LocationChoice,
  change: boolean,
  isSamePerson = samePersonCheck(),
): Promise<LumethOptIn> {
  /** The service must not keep where a family lives that has not joined. */
  async function takeBack(isUnsure: boolean): Promise<never> {
    if (change || !isSamePerson()) throw new AddressError(isUnsure)
    // The other parent may have joined since this form was opened.
    const optIn = await lumethApi.lumeth(personId).catch(() => null)
    if (optIn?.enabled) throw new AddressError(true)
    if (isSamePerson()) await lumethApi.deleteLocation(personId).catch(() => undefined)
    throw new AddressError(isUnsure)
  }

  try {
    await lumethApi.setLocation(personId, location)
  } catch (failure) {
    if (wasRefused(failure)) throw new AddressError(false)
    // A stored location cannot be read back.
    return takeBack(change)
  }
  if (!isSamePerson()) throw new AddressError(false)
  try {
    return await lumethApi.setLumeth(personId, true)
  } catch (failure) {
    if (wasRefused(failure) || !isSamePerson()) return takeBack(false)
  }
  const optIn = await lumethApi.lumeth(personId).catch(() => null)
  return optIn?.enabled ? optIn : takeBack(optIn === null)
}
