/*
 * Turns an untyped answer into a care card: the whole profile is the base, and the medication and
 * contact fields are laid over it.
 */
import {
  fieldsOf,
  flagOf,
  listOf,
  nonEmptyTextOrNull,
  textOf,
  textOrNull,
  textsOf,
} from '#lib/readers.ts'
import { medicationState } from '../rules/window-rules.ts'
import { wholeProfileOf } from './normalise.ts'
import type { CareCard } from './records.ts'

function medicationOf(value: unknown) {
  // The times may come as a list or one level deeper, as `{ times: { times: [...] } }`.
  const raw = fieldsOf(value)
  return {
    name: textOf(raw.name),
    times: textsOf(fieldsOf(raw.times).times ?? raw.times),
    asNeeded: flagOf(raw.asNeeded),
  }
}

export function normaliseCareCard(value: unknown): CareCard {
  const raw = fieldsOf(value)
  // `medication` counts only where `medicationTimes` is null or absent.
  const medicationTimes = listOf(raw.medicationTimes ?? raw.medication, medicationOf)
  return {
    ...wholeProfileOf(value),
    medicationTimes,
    medicationStatus: medicationState(raw, medicationTimes.length).status,
    medicationStatusAt: textOrNull(raw.medicationStatusAt),
    emergencyContact: nonEmptyTextOrNull(raw.emergencyContact),
  }
}
