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
import { amountInNote } from './dose-note.ts'
import {
  type AnyDose,
  buildSchedule,
  canSaveDose,
  type DoseForm,
  doseFormOf,
  keepsDose,
  needsTimesForReminder,
  noteBesideDose,
  recordedDose,
  scheduleFormFrom,
  scheduleTimeZone,
  writesAmount,
} from './dose-rules.ts'
import { MedicationNoteField, NameAndStrengthFields } from './MedicationFields.tsx'
import { DoseAmount, fitsHeader, MedicationLabel, ScheduleTimes } from './MedicationParts.tsx'
import { MedicationScreen, SavedCard, SaveFooter } from './MedicationScreen.tsx'
import { changesTo, isEmpty } from './medication-rules.ts'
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
  /** A dose that got no answer, and may still arrive. */
  const awaited = dose.hasFailed ? undefined : dose.carries?.schedule
  const awaitedTexts = texts.hasFailed ? undefined : texts.carries
  const subject = subjectOf(medication.id, mode)
  const form = useRecordForm<MedicineWords>(medicineChanges, subject, record, {
    carries: { ...awaitedTexts, ...(awaited && scheduleFormFrom(awaited)) },
    hasFailed: false,
    // The form keeps its words until they are saved. What Back has given up must not return from the
    // write: it would be sent with the next change.
    isGivenUp: true,
    discard: discardFailure,
  })
  const { values, touched } = form
  useEffect(holdPage, [])

  const problem = (isDose && dose.problem) || texts.problem
  /** Somebody else has changed the dose since this one was begun. */
  const isOverOther =
    !busy &&
    !awaited &&
    (writes.isDoseChanged ||
      (isDose && !isSameContent({ ...record, ...form.over, note: '' }, { ...record, note: '' })))
  const besideDose = (form: DoseForm) =>
    noteBesideDose(medication, form, values.note, t('medPhoto.ask.sumAmount'))
  // The amount in a note that is half typed may be older than the one that the form shows.
  const holdsAmount = isDose && writesAmount(medication, touched)
  const words = holdsAmount ? { ...touched, note: besideDose(values) } : touched
  const changes = changesTo(medication, words)
  // A dose on its way may still take the place of the recorded one, which is therefore sent again.
  const keeps = keepsDose(medication, values) && !dose.carries
  const hasTexts = !isEmpty(changes) || texts.carries !== undefined
  const schedule = isDose && !keeps ? buildSchedule(values, scheduleTimeZone()) : null
  // Only another schedule could take the place of the dose that may still arrive.
  const awaitsDose = isDose && !schedule && !busy && awaited !== undefined
  const canSave = isDose
    ? canSaveDose(medication, values) && !awaitsDose
    : hasTexts && values.name.trim() !== ''
  const changeDose = (changed: DoseForm) => {
    const { amountPerDose, frequency, times } = changed
    const note = besideDose(changed)
    // An unchanged note without an amount is left out: somebody else may correct it before this form is sent.
    const isPart = note !== values.note || amountInNote(note) !== ''
    form.change({ amountPerDose, frequency, times, ...(isPart && { note }) })
  }
  function leave(): void {
    if (busy) return
    form.discard()
    onBack()
  }
  function save(): void {
    if (holdsAmount) form.change({ note: besideDose(values) })
    if (schedule) writes.setDose(schedule, words)
    else if (hasTexts) writes.correct(words, values)
    else leave()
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
              onChange={changeDose}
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
        onSave={save}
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
