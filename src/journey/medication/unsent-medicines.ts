import type { Medication } from '#account/child/records.ts'
import { keepForms } from '#core/page/kept-forms.ts'
import { type DoseForm, doseFormOf, scheduleFormFrom } from './dose-rules.ts'
import type { BoxTexts } from './MedicationFields.tsx'
import type { createMedicationRecords } from './medication-records.ts'
import {
  type ConfirmedMedication,
  changesTo,
  type DoseAnswers,
  isEmpty,
} from './medication-rules.ts'

type Records = ReturnType<typeof createMedicationRecords>

export interface DoseDraft extends Pick<DoseAnswers, 'duration' | 'until' | 'note'> {
  dose: DoseForm
}

interface NewMedicine {
  typed: BoxTexts
  /** Whose dose is being asked. */
  asked: ConfirmedMedication | null
  answers: DoseDraft
  /** What has tried to send it, and knows it again: a try without an answer may have arrived. */
  add: ReturnType<Records['startAdding']> | null
  isSending: boolean
}

/** The answers about one medicine: another begins without them. */
export const unasked: Pick<NewMedicine, 'asked' | 'answers'> = {
  asked: null,
  answers: { dose: scheduleFormFrom(null), duration: 'ongoing', until: '', note: '' },
}

/** By child. */
export const newMedicines = keepForms<NewMedicine>(
  { ...unasked, typed: { name: '', strength: '' }, add: null, isSending: false },
  ({ typed, asked, answers }) => typed.name + typed.strength + (asked?.name ?? '') + answers.note,
)

export interface MedicineEdit {
  /** As it was when the edit began. */
  opened: Medication
  save: ReturnType<Records['startEditing']>
  dose: DoseForm
  box: BoxTexts
  note: string
}

const textsOf = ({ name, strength, note }: Medication) => ({
  box: { name, strength: strength ?? '' },
  note: note ?? '',
})

const typedIn = ({ opened, box, note }: MedicineEdit) => changesTo(opened, { ...box, note })

/**
 * What was begun before goes on, but on top of what another carer has recorded meanwhile: a dose of
 * theirs must not be undone by a form that was filled in for the old one.
 */
export function beginEdit(
  medication: Medication,
  startEditing: Records['startEditing'],
  kept?: MedicineEdit,
): MedicineEdit {
  const { box, note } = textsOf(medication)
  const hasSameDose = kept?.opened.currentSchedule?.id === medication.currentSchedule?.id
  if (kept && hasSameDose && isEmpty(changesTo(kept.opened, { ...box, note }))) return kept
  const typed = kept && typedIn(kept)
  return {
    opened: medication,
    save: startEditing(medication),
    dose: kept && hasSameDose ? kept.dose : doseFormOf(medication),
    box: { name: typed?.name ?? box.name, strength: typed?.strength ?? box.strength },
    note: typed?.note ?? note,
  }
}

/** For a note that was refused: it joins what is half typed. */
export const withNote = (edit: MedicineEdit, note: string): MedicineEdit => ({
  ...edit,
  note: [...new Set([typedIn(edit).note, note.trim()])].filter(Boolean).join('\n'),
})

/** By medicine and mode; by medicine alone, whether one is being sent. */
export const medicineEdits = keepForms<{ edit?: MedicineEdit; isSending?: boolean }>(
  {},
  ({ edit }) => (edit ? Object.values(typedIn(edit)).join('') : ''),
)

const EDIT_MODES = ['schedule', 'details'] as const
export type EditMode = (typeof EDIT_MODES)[number]

export const editOf = ({ id }: Medication, mode: EditMode) => `${id} ${mode}`

/** A stopped medicine has no form any more that could show what was typed for it. */
export function forgetStopped(medications: Medication[]): void {
  for (const medication of medications.filter(({ state }) => state === 'stopped')) {
    for (const mode of EDIT_MODES) medicineEdits.discard(editOf(medication, mode))
  }
}
