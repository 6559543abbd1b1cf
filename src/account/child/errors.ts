/** The family has its child already. */
export class PersonExistsError extends Error {
  override name = 'PersonExistsError'
}

/** Medicines are listed, so that it cannot be said that there are none. */
export class MedicationsPresentError extends Error {
  override name = 'MedicationsPresentError'
}

/** The gallery is full. */
export class PhotoLimitError extends Error {
  override name = 'PhotoLimitError'
}

export const journeyListShapeError = (what: string) => new Error(`journey: ${what}`)
