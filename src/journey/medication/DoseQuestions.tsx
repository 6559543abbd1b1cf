import { Minus, Plus } from 'lucide-react'
import { type ReactNode, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ChoiceRow } from '#ui/lists/ChoiceRow.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { DatePicker } from '#ui/time/DatePicker.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { DoseFields, Question } from './DoseFields.tsx'
import {
  DOSE_DURATIONS,
  dayPartOf,
  filledTimes,
  isAsNeeded,
  isClockTime,
  losesTimes,
  needsOtherTimes,
} from './dose-rules.ts'
import { MedicationNoteField } from './MedicationFields.tsx'
import { FREQUENCY_LABELS, fitsHeader, MedicationLabel, WholeNumbers } from './MedicationParts.tsx'
import { MedicationScreen, SaveFooter } from './MedicationScreen.tsx'
import type { BoxTexts, DoseAnswers } from './medication-rules.ts'

const DURATION_LABELS = {
  ongoing: 'medPhoto.ask.dOngoing',
  until: 'medPhoto.ask.dUntil',
  needed: 'medPhoto.ask.dNeeded',
} as const

interface DoseQuestionsProps {
  medication: BoxTexts
  saving: boolean
  failure: ReactNode
  photo: ReactNode
  answers: DoseAnswers
  onAnswer: (answers: Partial<DoseAnswers>) => void
  onCancel: () => void
  onSave: () => void
}

export function DoseQuestions(props: DoseQuestionsProps) {
  const { medication, saving, failure, photo, answers, onAnswer, onCancel, onSave } = props
  const { duration, until, note } = answers
  const { t } = useTranslation('journey')
  const id = useId()
  const [isNoteOpen, setNoteOpen] = useState(note !== '')
  const isInvalid =
    !filledTimes(answers).every(isClockTime) || (!isAsNeeded(answers) && needsOtherTimes(answers))
  const NoteIcon = isNoteOpen ? Minus : Plus

  return (
    <MedicationScreen
      title={
        fitsHeader(medication) ? <MedicationLabel medication={medication} /> : t('medPhoto.title')
      }
      step={2}
      backLabel={t('medPhoto.ask.back')}
      onBack={() => saving || onCancel()}
    >
      {photo}
      <Card>
        <fieldset disabled={saving} className="grid min-w-0 grid-cols-1 gap-4">
          <DoseFields medication={medication} form={answers} onChange={onAnswer} />
          <div className="grid gap-3 border-t border-hairline pt-4">
            <Question id={id} title={t('medPhoto.ask.qWhen')} hint={t('medPhoto.ask.qWhenH')} />
            <div
              role="radiogroup"
              aria-labelledby={id}
              className="-mx-4 divide-y divide-hairline border-y border-hairline"
            >
              {DOSE_DURATIONS.map((choice) => (
                <ChoiceRow
                  key={choice}
                  type="radio"
                  name={id}
                  title={t(DURATION_LABELS[choice])}
                  caption={t(`${DURATION_LABELS[choice]}B`)}
                  checked={choice === duration}
                  onChange={() => onAnswer({ duration: choice })}
                />
              ))}
            </div>
            {duration === 'until' && (
              <div className="grid gap-1.5">
                <FieldLabel id={`${id}-label`} htmlFor={`${id}-until`}>
                  {t('medPhoto.ask.untilLabel')}
                </FieldLabel>
                <DatePicker
                  id={`${id}-until`}
                  aria-labelledby={`${id}-label ${id}-until`}
                  placeholder={t('medPhoto.ask.untilPh')}
                  value={until}
                  onChange={(day) => onAnswer({ until: day })}
                />
              </div>
            )}
            <AppButton
              variant="text"
              size="sm"
              aria-expanded={isNoteOpen}
              onClick={() => setNoteOpen(!isNoteOpen)}
              className="-ms-2 justify-self-start px-2"
            >
              <NoteIcon aria-hidden="true" size={18} />
              {t('medPhoto.ask.noteToggle')}
            </AppButton>
            {isNoteOpen && (
              <MedicationNoteField
                label={t('medPhoto.ask.qNote')}
                hint={t('medPhoto.ask.qNoteH')}
                value={note}
                onChange={(text) => onAnswer({ note: text })}
              />
            )}
          </div>
          <Summary medication={medication} answers={answers} />
        </fieldset>
      </Card>
      <SaveFooter
        label={t(saving ? 'medPhoto.saving' : 'medPhoto.ask.saveToRecord')}
        saving={saving}
        disabled={isInvalid}
        onSave={onSave}
        failure={failure}
        footNote={t('medPhoto.ask.footNote')}
      />
    </MedicationScreen>
  )
}

interface SummaryProps {
  medication: BoxTexts
  answers: DoseAnswers
}

/** What the record will hold, which is not all that the form shows: times need an amount. */
function Summary({ medication, answers }: SummaryProps) {
  const { t, i18n } = useTranslation('journey')
  const none = t('medPhoto.ask.sumNone')
  const times = filledTimes(answers).map((time) => {
    const part = dayPartOf(time)
    const digits = localizeDigits(time, i18n.language)
    return part ? `${digits}\u00a0${t(`medPhoto.ask.dayPart.${part}`)}` : digits
  })
  const amount = answers.amountPerDose.trim()
  const isScheduled = !isAsNeeded(answers) && amount !== '' && times.length > 0
  const frequency = isAsNeeded(answers) ? 'needed' : isScheduled && answers.frequency
  const when = isScheduled ? times.join(i18n.language === 'en' ? ', ' : '، ') : none
  return (
    <div className="rounded-field bg-cream-warm px-3.5 py-3">
      <Eyebrow as="h2">{t('medPhoto.ask.sumTitle')}</Eyebrow>
      <dl className="mt-1 grid grid-cols-1 gap-1.5">
        <SummaryRow
          label={t('medPhoto.ask.sumName')}
          value={<MedicationLabel medication={medication} />}
        />
        <SummaryRow
          label={t('medPhoto.ask.sumAmount')}
          value={amount ? <WholeNumbers text={amount} /> : none}
        />
        <SummaryRow
          label={t('medPhoto.ask.sumTimes')}
          value={frequency ? t(FREQUENCY_LABELS[frequency]) : none}
        />
        <SummaryRow
          label={t('medPhoto.ask.sumWhen')}
          value={losesTimes(answers) ? t('medPhoto.ask.timesNeedAmount') : when}
        />
        <SummaryRow label={t('medPhoto.ask.sumUse')} value={t(DURATION_LABELS[answers.duration])} />
      </dl>
    </div>
  )
}

/** A long value takes more lines: its end is the strength, or the last time of the day. */
function SummaryRow({ label, value }: { label: string; value: ReactNode }) {
  return (
    <div className="flex flex-wrap items-baseline justify-between gap-x-4">
      <dt className="text-small text-text-muted">{label}</dt>
      <dd className="min-w-0 font-semibold [overflow-wrap:anywhere]">
        <bdi>{value}</bdi>
      </dd>
    </div>
  )
}
