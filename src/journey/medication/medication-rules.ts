import type {
  Medication,
  MedicationChanges,
  MedicationStatus,
  NewMedication,
  NewSchedule,
} from '#account/child/records.ts'
import { type DoseDuration, type DoseForm, isSameDose } from './dose-rules.ts'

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

/** Whether the stored medicine says all that the form does. */
export function holds(stored: Medication, body: NewMedication): boolean {
  const { name, strength = '', note = '', asNeeded = false, schedule } = body
  return (
    isEmpty(changesTo(stored, { name, strength, note })) &&
    stored.asNeeded === asNeeded &&
    (schedule ? isSameDose(stored.currentSchedule, schedule) : !stored.currentSchedule)
  )
}
