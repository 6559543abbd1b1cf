import type { Medication, NewMedication } from '#account/child/records.ts'
import { keepChanges } from '#core/page/kept-changes.ts'
import { keepForms } from '#core/page/kept-forms.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { amountInNote, markedNote, withoutAmount } from './dose-note.ts'
import { type Dosed, type DoseForm, defaultTimesFor, doseFormOf, keepsDose } from './dose-rules.ts'
import {
  type BoxTexts,
  type ConfirmedMedication,
  type DoseAnswers,
  type MedicineTexts,
  medicineTextsOf,
  type StoredTexts,
} from './medication-rules.ts'

export interface NewMedicine {
  typed: BoxTexts
  /** The photo that the typed words belong to. */
  photoRef: string | null
  /** The medicine whose dose is being asked. */
  asked: ConfirmedMedication | null
  answers: DoseAnswers
}

/** The questions about a dose before anybody has answered: each medicine begins with them. */
export const unasked: Pick<NewMedicine, 'asked' | 'answers'> = {
  asked: null,
  answers: {
    amountPerDose: '',
    frequency: 'twice',
    times: defaultTimesFor('twice'),
    duration: 'ongoing',
    until: '',
    note: '',
  },
}

/** What is typed for a new medicine, by child. */
export const newMedicines = keepForms<NewMedicine>(
  { ...unasked, typed: { name: '', strength: '' }, photoRef: null },
  ({ typed, asked, answers }) => typed.name + typed.strength + (asked?.name ?? '') + answers.note,
)

/** All that the forms of a recorded medicine hold. */
export type MedicineWords = MedicineTexts & Omit<DoseForm, 'duration'>

export const wordsOf = (medication: Dosed & StoredTexts): MedicineWords => ({
  ...medicineTextsOf(medication),
  note: markedNote(medication.note ?? ''),
  ...doseFormOf(medication),
})

const EDIT_MODES = ['schedule', 'details'] as const
export type EditMode = (typeof EDIT_MODES)[number]

const ONLY_AS_NEEDED = { frequency: 'needed' } as const

export const subjectOf = (id: string, mode: EditMode) => `${id} ${mode}`

/** What somebody who changes a note knows of the one that theirs will replace. */
interface NoteBelow {
  /** What they have read there, the latest first, and what they have sent: without an answer, that may stand there. */
  known: string[]
  /** Another one than they began with, which the form shows. */
  other?: string
}

export const noteBelow = ({ note }: MedicineWords): NoteBelow => ({ known: [note] })

/** What is changed in recorded medicines, by medicine and mode. */
export function keepMedicineChanges() {
  const changes = keepChanges<MedicineWords>()
  const notesBelow = new Map<string, NoteBelow>()
  onSignOut('words', () => notesBelow.clear())
  return {
    ...changes,
    notesBelow,

    change(...change: Parameters<typeof changes.change>): void {
      const [subject, record] = change
      // Until somebody touches it, the field shows the note that stands there.
      if (changes.changesOf(subject)?.note === undefined) {
        notesBelow.set(subject, noteBelow(record))
      }
      changes.change(...change)
    },

    /** Forgets what was typed and is saved by now. Only what differs from the record goes on waiting. */
    settle(saved: Medication, carried: Partial<MedicineWords>): void {
      for (const mode of EDIT_MODES) {
        changes.discard(subjectOf(saved.id, mode), carried)
        changes.discard(subjectOf(saved.id, mode), wordsOf(saved))
        // Without times there is nothing more to record of it.
        if (!saved.currentSchedule) changes.discard(subjectOf(saved.id, mode), ONLY_AS_NEEDED)
      }
    },

    /** Moves a note that was typed beside a dose to the medicine's texts, below what is half typed there. */
    moveNote(medication: Medication): string | undefined {
      const from = subjectOf(medication.id, 'schedule')
      const to = subjectOf(medication.id, 'details')
      const note = changes.changesOf(from)?.note
      if (note === undefined) return
      const below = notesBelow.get(from) as NoteBelow
      const waiting = changes.changesOf(to)?.note ?? ''
      // The recorded dose has taken the place of an amount in the note, and of one that waits there.
      const kept = amountInNote(below.known[0] ?? '') ? withoutAmount(waiting) : waiting
      // The first times also take the place of one that was typed while they were on their way.
      const isFirst = medication.supersededSchedules.length === 0
      const moved = (isFirst ? withoutAmount(note) : note).trim()
      const joined = [...new Set([kept.trim(), moved])].filter(Boolean).join('\n')
      changes.change(to, wordsOf(medication), { note: joined })
      notesBelow.set(to, below)
      changes.discard(from, { note })
      return moved
    },
  }
}

export type MedicineChanges = ReturnType<typeof keepMedicineChanges>
export const medicineChanges = keepMedicineChanges()

/** Moves what was typed after the save that has arrived to where the recorded medicine is changed. */
export function moveRest(saved: Medication, { asNeeded, ...typed }: NewMedication): void {
  const words = wordsOf(saved)
  const { strength, note, ...dose } = wordsOf({
    name: saved.name,
    strength: typed.strength ?? null,
    note: typed.note ?? null,
    asNeeded: asNeeded === true,
    currentSchedule: typed.schedule ?? null,
  })
  const isSameDose = keepsDose(saved, dose)
  const details = { strength, ...(isSameDose && { note }) }
  medicineChanges.change(subjectOf(saved.id, 'details'), words, details)
  if (!isSameDose) medicineChanges.change(subjectOf(saved.id, 'schedule'), words, { ...dose, note })
}

/** A stopped medicine has no form any more that could show what was typed for it. */
export function forgetStopped(medications: Medication[]): void {
  for (const { id, state } of medications) {
    if (state === 'stopped')
      for (const mode of EDIT_MODES) medicineChanges.discard(subjectOf(id, mode))
  }
}
