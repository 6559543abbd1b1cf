import type {
  Medication,
  MedicationChanges,
  MedicationStatus,
  NewMedication,
  NewSchedule,
} from '#account/child/records.ts'
import { type DoseDuration, type DoseForm, doseFormOf, isSameDose } from './dose-rules.ts'

export const unknownMedicationStatus: MedicationStatus = {
  takesMedication: null,
  declaredAt: null,
  declaredBy: null,
}

/** What the family has confirmed about the box. */
export interface ConfirmedMedication {
  name: string
  strength: string
  form: string | null
  photoRef: string | null
}

export interface DoseAnswers extends DoseForm {
  duration: DoseDuration
  /** "YYYY-MM-DD", or empty. */
  until: string
  note: string
  asNeeded: boolean
  schedule: NewSchedule | null
}

interface NoteWords {
  endsOn(isoDay: string): string
  eachTime(amount: string): string
}

/** The service has no place for an end date, nor for an amount without a schedule: the note keeps them. */
export function newMedicationOf(
  { name, strength, form, photoRef }: ConfirmedMedication,
  answers: DoseAnswers,
  startedAt: string,
  words: NoteWords,
): NewMedication {
  const { until, amountPerDose, schedule } = answers
  const note = [
    until && words.endsOn(until),
    !schedule && amountPerDose && words.eachTime(amountPerDose),
    answers.note,
  ]
    .filter(Boolean)
    .join('\n')
  return {
    name,
    ...(strength && { strength }),
    ...(form && { form }),
    ...(photoRef && { photoRef }),
    startedAt,
    ...(answers.asNeeded && { asNeeded: true }),
    ...(answers.duration === 'ongoing' && { ongoing: true }),
    ...(note && { note }),
    ...(schedule && { schedule }),
  }
}

/** What a correction may change. */
export interface BoxWords {
  name: string
  strength: string
  note: string
}

export const boxWordsOf = ({ name, strength, note }: Medication): BoxWords => ({
  name,
  strength: strength ?? '',
  note: note ?? '',
})

/** Also of a dose without times, which stands in the note. */
export const hasSameDose = (one: Medication, other: Medication) =>
  isSameDose(one.currentSchedule ?? doseFormOf(one), other.currentSchedule ?? doseFormOf(other))

/** Those of the texts that differ from what is stored, trimmed. */
export function changesTo(stored: Medication, texts: MedicationChanges): MedicationChanges {
  const changes: MedicationChanges = {}
  for (const field of ['name', 'strength', 'note'] as const) {
    const text = texts[field]?.trim()
    if (text !== undefined && text !== (stored[field] ?? '')) changes[field] = text
  }
  return changes
}

export const isEmpty = (changes: MedicationChanges) => Object.keys(changes).length === 0

/** A service may keep a moment without its milliseconds. */
export const isSameMoment = (one: string, other: string) =>
  Math.abs(Date.parse(one) - Date.parse(other)) < 1000

/**
 * A browser repeats by itself what it has sent over a connection that breaks, and the service records
 * both. Nobody can begin two equal medicines within one second, so these are one.
 */
export function recordedTwice(medications: Medication[]): Medication | undefined {
  const taken = medications.filter(({ state }) => state !== 'stopped')
  return taken.find((one, place) =>
    taken
      .slice(place + 1)
      .some(
        (other) =>
          isSameMoment(one.startedAt, other.startedAt) &&
          isEmpty(changesTo(one, boxWordsOf(other))) &&
          one.asNeeded === other.asNeeded &&
          hasSameDose(one, other),
      ),
  )
}
