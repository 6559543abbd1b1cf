import { statusOf } from '#core/http/failure.ts'
import { isNotAvailableHere } from '#core/http/not-available.ts'

/** What the service holds already stands against the call. */
class JourneyConflict extends Error {}

/** The family has its child already. */
export class PersonExistsError extends JourneyConflict {
  override name = 'PersonExistsError'
}

/** Medicines are listed, so that it cannot be said that there are none. */
export class MedicationsPresentError extends JourneyConflict {
  override name = 'MedicationsPresentError'
}

/** The gallery is full. */
export class PhotoLimitError extends JourneyConflict {
  override name = 'PhotoLimitError'
}

export const journeyListShapeError = (what: string) => new Error(`journey: ${what}`)

/**
 * Whether the service said no, so that nothing has changed. After any other failure a write may have
 * been done all the same: a 5xx can come from a proxy that has given up waiting.
 */
export function wasRefused(error: unknown): boolean {
  if (error instanceof JourneyConflict || isNotAvailableHere(error)) return true
  const status = statusOf(error)
  return status !== null && status >= 400 && status < 500 && status !== 408
}
