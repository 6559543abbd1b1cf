import type { Medication } from '#account/child/records.ts'
import { keepForms } from '#core/page/kept-forms.ts'
import { type DoseForm, scheduleFormFrom } from './dose-rules.ts'
import type { BoxTexts } from './MedicationFields.tsx'
import type { createMedicationRecords } from './medication-records.ts'
import { type ConfirmedMedication, changesTo, type DoseAnswers } from './medication-rules.ts'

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
export const unasked: Pick<NewMedicine, 'asked' | 'answers' | 'add'> = {
  asked: null,
  answers: { dose: scheduleFormFrom(null), duration: 'ongoing', until: '', note: '' },
  add: null,
}

/** By child. */
export const newMedicines = keepForms<NewMedicine>(
  { ...unasked, typed: { name: '', strength: '' }, isSending: false },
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

/** By medicine and mode. */
export const medicineEdits = keepForms<{ edit?: MedicineEdit }>({}, ({ edit }) =>
  edit ? Object.values(changesTo(edit.opened, { ...edit.box, note: edit.note })).join('') : '',
)
