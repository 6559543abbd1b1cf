import { mayHaveArrived } from '../api/errors.ts'
import { lumethApi } from '../api/lumeth-api.ts'
import type { LocationChoice, LumethOptIn, Neighbourhood } from '../api/records.ts'
import type { Action } from '../use-action.ts'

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

export type AddressFailure = 'failed' | 'unsure'

/** Stores where the family lives, and switches peer care on. `change`: it had an address before. */
export async function saveAddress(
  { checked, isSamePerson }: Omit<Action, 'isWanted'>,
  personId: string,
  location: LocationChoice,
  change: boolean,
): Promise<LumethOptIn | AddressFailure> {
  /** The service must not keep where a family lives that has not joined. */
  async function takeBack(failure: AddressFailure): Promise<AddressFailure> {
    if (change || !isSamePerson()) return failure
    // The other parent may have joined since this form was opened.
    const optIn = await lumethApi.lumeth(personId).catch(() => null)
    if (optIn?.enabled) return 'unsure'
    if (isSamePerson()) await lumethApi.deleteLocation(personId).catch(() => undefined)
    return failure
  }

  try {
    await lumethApi.setLocation(personId, location)
  } catch (failure) {
    if (!mayHaveArrived(failure)) return 'failed'
    // A stored location cannot be read back.
    return takeBack(change ? 'unsure' : 'failed')
  }
  if (!isSamePerson()) return 'failed'
  const outcome = await checked(
    () => lumethApi.setLumeth(personId, true),
    () => lumethApi.lumeth(personId).then((optIn) => (optIn.enabled ? optIn : null)),
  )
  return outcome.kind === 'saved' ? outcome.result : takeBack(outcome.kind)
}
