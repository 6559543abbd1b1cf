import type { Medication, MedicationChanges, NewMedication } from '#account/child/records.ts'
import { normalizeDigits } from '#lib/digits.ts'
import {
  buildSchedule,
  type DoseDuration,
  type DoseForm,
  hasSameDose,
  isAsNeeded,
} from './dose-rules.ts'

export interface BoxTexts {
  name: string
  strength: string
}

/** What the family has confirmed about the box. */
export interface ConfirmedMedication extends BoxTexts {
  form: string | null
  photoRef: string | null
}

/** All that is asked about the dose of a new medicine. */
export interface DoseAnswers extends DoseForm {
  duration: DoseDuration
  /** "YYYY-MM-DD", or empty. */
  until: string
  note: string
}

interface NoteWords {
  endsOn(isoDay: string): string
  eachTime(amount: string): string
}

/** The service has no place for an end date, nor for an amount without a schedule: the note keeps them. */
export function newMedicationOf(
  { name, strength, form, photoRef }: ConfirmedMedication,
  answers: DoseAnswers,
  { startedAt, timezone }: { startedAt: string; timezone: string },
  words: NoteWords,
): NewMedication {
  const { duration, until } = answers
  const schedule = buildSchedule(answers, timezone)
  const amount = answers.amountPerDose.trim()
  const note = [
    duration === 'until' && until && words.endsOn(until),
    !schedule && amount && words.eachTime(amount),
    answers.note.trim(),
  ]
    .filter(Boolean)
    .join('\n')
  return {
    name,
    ...(strength && { strength }),
    ...(form && { form }),
    ...(photoRef && { photoRef }),
    startedAt,
    ...(isAsNeeded(answers) && { asNeeded: true }),
    ...(duration === 'ongoing' && { ongoing: true }),
    ...(note && { note }),
    ...(schedule && { schedule }),
  }
}

/** What a correction may change. */
export interface MedicineTexts extends BoxTexts {
  note: string
}

export type StoredTexts = Pick<Medication, 'name' | 'strength' | 'note'>

export const medicineTextsOf = ({ name, strength, note }: StoredTexts): MedicineTexts => ({
  name,
  strength: strength ?? '',
  note: note ?? '',
})

/**
 * The texts that differ from what is stored, trimmed. One that was `sent` without an answer may still take the
 * place of what is stored.
 */
export function changesTo(
  stored: Medication,
  texts: MedicationChanges,
  sent: MedicationChanges = {},
): MedicationChanges {
  const changes: MedicationChanges = {}
  for (const field of ['name', 'strength', 'note'] as const) {
    const text = texts[field]?.trim()
    if (text === undefined) continue
    if (field in sent || text !== (stored[field] ?? '')) changes[field] = text
  }
  return changes
}

export const isEmpty = (changes: MedicationChanges) => Object.keys(changes).length === 0

/** Whether these texts stand there, as the service writes them. */
export const holdsTexts = (stored: Medication, texts: MedicationChanges) =>
  (['name', 'strength', 'note'] as const).every(
    (field) =>
      texts[field] === undefined ||
      normalizeDigits(texts[field]) === normalizeDigits((stored[field] ?? '').trim()),
  )

/** A service may keep a moment without its milliseconds. */
export const isSameMoment = (one: string, other: string) =>
  Math.abs(Date.parse(one) - Date.parse(other)) < 1000

/**
 * A browser repeats by itself what it has sent over a connection that breaks, and two parents may add the same
 * medicine at once. The service records both, and a carer would give both.
 */
export function recordedTwice(medications: Medication[]): Medication | undefined {
  const taken = medications.filter(({ state }) => state !== 'stopped')
  return taken.find((one, place) =>
    taken
      .slice(place + 1)
      .some(
        (other) =>
          isEmpty(changesTo(one, medicineTextsOf(other))) &&
          one.asNeeded === other.asNeeded &&
          hasSameDose(one, other),
      ),
  )
}
