import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { Medication } from '#account/child/records.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { DoseFields, DoseHint } from './DoseFields.tsx'
import {
  buildSchedule,
  canSaveDose,
  type DoseForm,
  doseFormOf,
  keepsDose,
  needsTimesForReminder,
  noteBesideDose,
  scheduleTimeZone,
} from './dose-rules.ts'
import { MedicationNoteField, NameAndStrengthFields } from './MedicationFields.tsx'
import { fitsHeader, MedicationLabel } from './MedicationParts.tsx'
import { MedicationScreen, SavedCard, SaveFooter } from './MedicationScreen.tsx'
import type { Edited } from './medication-records.ts'
import { changesTo, isEmpty } from './medication-rules.ts'
import {
  beginEdit,
  type EditMode,
  editOf,
  type MedicineEdit,
  medicineEdits,
  withNote,
} from './unsent-medicines.ts'
import { useMedicationRecords } from './use-medication-records.ts'

const NOTE_WARNINGS = { failed: 'medEdit.noteFailed', unknown: 'medEdit.noteUnknown' } as const

interface MedicationEditScreenProps {
  personId: string
  medication: Medication
  mode: EditMode
  onBack: () => void
}

export function MedicationEditScreen(props: MedicationEditScreenProps) {
  const { personId, medication, mode, onBack } = props
  const { t } = useTranslation('journey')
  const { records, busy, result, isLate, run } = useMedicationRecords<Edited>(personId)
  const subject = editOf(medication, mode)
  const kept = medicineEdits.useForm(subject).edit
  const details = editOf(medication, 'details')
  const correction = medicineEdits.useForm(details).edit
  // What a refresh brings meanwhile is neither put into the form nor overwritten by it.
  const [begun] = useState(() => beginEdit(medication, records.startEditing, kept))
  const edit = kept?.opened === begun.opened ? kept : begun
  const { opened, dose, box, note } = edit
  const change = (part: Partial<MedicineEdit>) =>
    medicineEdits.change(subject, { edit: { ...edit, ...part } })
  useEffect(holdPage, [])

  const isDose = mode === 'schedule'
  const texts = isDose ? { note } : { ...box, note }
  const schedule = isDose ? buildSchedule(dose, scheduleTimeZone()) : null
  const isChanged = isLate || result?.outcome === 'unknown' || !isEmpty(changesTo(opened, texts))
  const canSave = isDose ? canSaveDose(opened, dose) : isChanged && box.name.trim() !== ''
  const hasNothingToSave = isDose && !isChanged && keepsDose(opened, dose)
  const changeDose = (changed: DoseForm) =>
    change({
      dose: changed,
      note: noteBesideDose(opened, changed, note, t('medPhoto.ask.sumAmount')),
    })
  const save = () =>
    run(async () => {
      const isSamePerson = samePersonCheck()
      medicineEdits.change(medication.id, { isSending: true })
      const edited = await edit.save(texts, schedule)
      medicineEdits.discard(medication.id)
      if (edited.outcome !== 'saved' || !isSamePerson()) return edited
      medicineEdits.discard(subject)
      // The dose stands without its note: that waits where the family is sent to write it.
      if (edited.note && edited.note !== 'saved') {
        const corrected = beginEdit(opened, records.startEditing, correction)
        medicineEdits.change(details, { edit: withNote(corrected, note) })
      }
      return edited
    })
  const header = {
    title: t(`medEdit.${mode}Title`),
    subtitle: fitsHeader(medication) && <MedicationLabel medication={medication} />,
    backLabel: t('medEdit.back'),
    onBack: () => busy || onBack(),
  }

  if (result?.outcome === 'saved') {
    const hasNewAmount = result.kind === 'details' && !keepsDose(medication, doseFormOf(opened))
    const isNewDose = result.kind === 'schedule' || hasNewAmount
    const saved = isNewDose ? 'medEdit.savedSchedule' : 'medEdit.savedDetails'
    return (
      <MedicationScreen key="saved" {...header}>
        <SavedCard
          title={t(saved)}
          body={t(hasNewAmount ? 'medEdit.amountInNote' : `${saved}Note`)}
          warning={
            result.note && result.note !== 'saved' && !isLate && t(NOTE_WARNINGS[result.note])
          }
          backLabel={t('medEdit.backToMedication')}
          onBack={onBack}
        />
      </MedicationScreen>
    )
  }

  return (
    <MedicationScreen {...header}>
      <Card>
        <fieldset disabled={busy} className="grid min-w-0 grid-cols-1 gap-4">
          <MutedText>
            {t(isDose && !opened.currentSchedule ? 'medEdit.amountInNote' : `medEdit.${mode}Lead`)}
          </MutedText>
          {isDose ? (
            <DoseFields
              medication={medication}
              recorded={opened}
              form={dose}
              onChange={changeDose}
            />
          ) : (
            <NameAndStrengthFields value={box} onChange={(texts) => change({ box: texts })} />
          )}
          {isDose && needsTimesForReminder(dose) && <DoseHint>{t('medEdit.needTimes')}</DoseHint>}
          <MedicationNoteField value={note} onChange={(text) => change({ note: text })} />
        </fieldset>
      </Card>
      <SaveFooter
        label={t(busy ? 'medEdit.saving' : 'medEdit.save')}
        saving={busy}
        disabled={!canSave}
        onSave={hasNothingToSave ? onBack : save}
        failure={
          isLate ? (
            <Notice role="status">{t('medication.arrivedLateSave')}</Notice>
          ) : (
            result && (
              <Notice tone={result.outcome === 'failed' ? 'error' : 'warning'} role="alert">
                {t(result.outcome === 'failed' ? 'medEdit.failed' : 'medication.unknownSave')}
              </Notice>
            )
          )
        }
      />
    </MedicationScreen>
  )
}
