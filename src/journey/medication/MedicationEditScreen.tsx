import { useEffect } from 'react'
import { useTranslation } from 'react-i18next'
import type { Medication } from '#account/child/records.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { isSameContent } from '#core/page/same-content.ts'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { useRecordForm } from '#ui/use-record-form.ts'
import { DoseFields, DoseHint } from './DoseFields.tsx'
import {
  type AnyDose,
  type DoseForm,
  doseFormOf,
  needsTimesForReminder,
  recordedDose,
} from './dose-rules.ts'
import { MedicationNoteField, NameAndStrengthFields } from './MedicationFields.tsx'
import { DoseAmount, fitsHeader, MedicationLabel, ScheduleTimes } from './MedicationParts.tsx'
import { MedicationScreen, SavedCard, SaveFooter } from './MedicationScreen.tsx'
import {
  type EditMode,
  type MedicineWords,
  medicineChanges,
  subjectOf,
  wordsOf,
} from './unsent-medicines.ts'
import type { MedicineWrites } from './use-medicine-writes.ts'

interface MedicationEditScreenProps {
  medication: Medication
  mode: EditMode
  writes: MedicineWrites
  onBack: () => void
}

export function MedicationEditScreen(props: MedicationEditScreenProps) {
  const { medication, mode, writes, onBack } = props
  const { t } = useTranslation('journey')
  const { busy, saved, texts, dose } = writes
  const isDose = mode === 'schedule'
  /** Forgets both writes: an amount without times is saved with the texts. */
  function discardFailure(): void {
    dose.discard()
    texts.discard()
  }
  const record = wordsOf(medication)
  const subject = subjectOf(medication.id, mode)
  const form = useRecordForm<MedicineWords>(medicineChanges, subject, record, {
    carries: writes.awaited(),
    hasFailed: false,
    // The form keeps its words until they are saved. What Back has given up must not return from the
    // write: it would be sent with the next change.
    isGivenUp: true,
    discard: discardFailure,
  })
  const { values } = form
  useEffect(holdPage, [])

  const { canSave, awaitsDose, withNote, save } = writes.formOf(medication)
  const problem = (isDose && dose.problem) || texts.problem
  /** Somebody else has changed the dose since this one was begun. */
  const isOverOther =
    !busy &&
    !(dose.carries && !dose.hasFailed) &&
    (writes.isDoseChanged ||
      (isDose && !isSameContent({ ...record, ...form.over, note: '' }, { ...record, note: '' })))
  function leave(): void {
    if (busy) return
    form.discard()
    onBack()
  }
  const header = {
    title: t(`medEdit.${mode}Title`),
    subtitle: fitsHeader(medication) && <MedicationLabel medication={medication} />,
    backLabel: t('medEdit.back'),
    onBack: leave,
  }

  if (saved) {
    const title = saved === 'details' ? 'medEdit.savedDetails' : 'medEdit.savedSchedule'
    const noteWarning = texts.hasFailed ? 'medEdit.noteFailed' : 'medEdit.noteUnknown'
    return (
      <MedicationScreen key="saved" {...header} onBack={onBack}>
        <SavedCard
          title={t(title)}
          body={t(saved === 'amount' ? 'medEdit.amountInNote' : `${title}Note`)}
          warning={texts.problem !== null && t(noteWarning)}
          backLabel={t('medEdit.backToMedication')}
          onBack={onBack}
        />
      </MedicationScreen>
    )
  }

  return (
    <MedicationScreen {...header}>
      {form.isReturned && <Notice>{t('medEdit.returned')}</Notice>}
      <Card>
        <fieldset disabled={busy} className="grid min-w-0 grid-cols-1 gap-4">
          <MutedText>
            {t(
              isDose && !medication.currentSchedule
                ? 'medEdit.amountInNote'
                : `medEdit.${mode}Lead`,
            )}
          </MutedText>
          {isDose ? (
            <DoseFields
              medication={medication}
              recorded={medication}
              form={values}
              onChange={(dose) => form.change(withNote(dose))}
            />
          ) : (
            <NameAndStrengthFields value={values} onChange={form.change} />
          )}
          {isDose && needsTimesForReminder(values) && <DoseHint>{t('medEdit.needTimes')}</DoseHint>}
          <MedicationNoteField value={values.note} onChange={(note) => form.change({ note })} />
        </fieldset>
      </Card>
      <SaveFooter
        label={t(busy ? 'medEdit.saving' : 'medEdit.save')}
        saving={busy}
        disabled={!canSave}
        onSave={() => save() || leave()}
        failure={
          <>
            {writes.late && <Notice role="status">{writes.late}</Notice>}
            {awaitsDose && <Notice role="status">{t('medEdit.mayArrive')}</Notice>}
            {(problem || isOverOther) && (
              <ProblemNotice
                tone={!isOverOther && (dose.hasFailed || texts.hasFailed) ? 'error' : 'warning'}
              >
                {problem}
                {isOverOther && (
                  <BothDoses
                    medication={medication}
                    typed={isDose ? values : doseFormOf({ ...medication, note: values.note })}
                  />
                )}
              </ProblemNotice>
            )}
          </>
        }
      />
    </MedicationScreen>
  )
}

/** The recorded dose, beside the one that would take its place. */
function BothDoses({ medication, typed }: { medication: Medication; typed: DoseForm }) {
  const { t } = useTranslation('journey')
  const doseOf = (label: string, dose: AnyDose) => (
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
      <dt>{label}</dt>
      <dd className="flex flex-wrap items-center gap-x-2 gap-y-1 font-bold">
        <DoseAmount strength={null} amount={dose.amountPerDose} />
        <ScheduleTimes times={dose.times} frequency={dose.frequency ?? undefined} />
      </dd>
    </div>
  )
  return (
    <dl className="mt-1 grid gap-1">
      {doseOf(t('medEdit.recordedDose'), recordedDose(medication))}
      {doseOf(t('medEdit.typedDose'), typed)}
    </dl>
  )
}
