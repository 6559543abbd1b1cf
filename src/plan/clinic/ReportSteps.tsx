/*
 * The screens a practitioner goes through to report on a session: start it, write, review and
 * save, or close it as incomplete with a reason. None of them keeps state. The texts, the current
 * view, the busy flags and the last problem all live in the one SessionReport passed to each step,
 * so what was typed survives going from one view to another. Typing goes back through report.type,
 * and moving on through report.setView or the report's own actions.
 */
import { useTranslation } from 'react-i18next'
import { AppButton, type AppButtonProps } from '#ui/controls/AppButton.tsx'
import { WritingField } from '#ui/controls/WritingField.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { Eyebrow, MutedText, SecondaryText, SectionTitle } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import {
  type ClinicBooking,
  isReportExempt,
  MAX_INCOMPLETE_REASON,
  MAX_REPORT_TEXT,
  MIN_INCOMPLETE_REASON,
} from './records.ts'
import type { SessionReport } from './use-session-report.ts'

interface StepProps {
  /**
   * Shared by all steps of one booking; a second instance would have its own texts and its own
   * busy state.
   */
  report: SessionReport
}

/**
 * Binds the 'report' prefix once, so t('notes') here reads report.notes of the clinic texts. It is
 * a hook and has to be called at the top of a component.
 */
const useReportTexts = () => useTranslation('clinic', { keyPrefix: 'report' }).t

/**
 * Offers nothing but the start. What follows a successful start is decided by the report, as this
 * step sets no view itself.
 */
export function StartStep({ report }: StepProps) {
  const t = useReportTexts()
  return (
    <>
      <SecondaryText>{t('startIntro')}</SecondaryText>
      <MainAction report={report} data-testid="report-start" onClick={report.start}>
        {t('start')}
      </MainAction>
    </>
  )
}

/**
 * Takes notes and outcome and leads either to the review or to closing as incomplete. Nothing is
 * sent from here, so both ways can be undone by returning to 'write'.
 */
export function WriteStep(props: StepProps & { booking: ClinicBooking; needsArtefact: boolean }) {
  const { report, booking, needsArtefact } = props
  const t = useReportTexts()
  const { notes, outcome } = report.texts
  const isExempt = isReportExempt(booking, needsArtefact)
  // One of the two texts is enough, and white space does not count: notes "  " with outcome
  // "Better" passes, while "  " with "" is blocked. An exempt booking passes with both blank.
  const isBlocked = !isExempt && !notes.trim() && !outcome.trim()
  // Each field hands report.type only its own key, leaving the other texts to the report. While
  // report.isStill holds, the fields are read-only and the way to 'incomplete' is shut, so the
  // texts cannot change under a running action. For a booking that is exempt on both grounds, the
  // group text is the one shown.
  return (
    <>
      <Card data-testid="report-form" className="flex flex-col gap-4">
        <div>
          <SectionTitle>{t('notesTitle')}</SectionTitle>
          <MutedText>{t('notesSub')}</MutedText>
        </div>
        {isExempt && (
          <Notice data-testid="report-exempt">
            {t(booking.groupSessionId ? 'exemptGroup' : 'exemptAssessment')}
          </Notice>
        )}
        <WritingField
          data-testid="report-notes"
          label={t('notes')}
          placeholder={t('notesPh')}
          rows={5}
          maxLength={MAX_REPORT_TEXT}
          readOnly={report.isStill}
          value={notes}
          onChange={(text) => report.type({ notes: text })}
        />
        <WritingField
          data-testid="report-outcome"
          label={t('outcome')}
          placeholder={t('outcomePh')}
          rows={3}
          maxLength={MAX_REPORT_TEXT}
          readOnly={report.isStill}
          value={outcome}
          onChange={(text) => report.type({ outcome: text })}
        />
        {isBlocked && <MutedText>{t('required')}</MutedText>}
      </Card>
      <MainAction
        report={report}
        data-testid="report-review-open"
        disabled={isBlocked}
        onClick={() => report.setView('review')}
      >
        {t('review')}
      </MainAction>
      <AppButton
        variant="text"
        data-testid="incomplete-open"
        disabled={report.isStill}
        onClick={() => report.setView('incomplete')}
      >
        {t('incompleteOpen')}
      </AppButton>
    </>
  )
}

/**
 * The last look before saving. The texts are trimmed as clinicApi.deliver trims them, so what is
 * read here matches what is sent. The booking is handed to save along with the press, while the
 * texts are already in the report.
 */
export function ReviewStep({ report, booking }: StepProps & { booking: ClinicBooking }) {
  const t = useReportTexts()
  return (
    <>
      <Notice tone="warning">
        <b>{t('reviewTitle')}</b> — {t('reviewBody')}
      </Notice>
      <Card data-testid="report-review" className="flex flex-col gap-4">
        <ReviewBlock label={t('notes')} text={report.texts.notes.trim()} />
        <ReviewBlock label={t('outcome')} text={report.texts.outcome.trim()} />
      </Card>
      <MainAction report={report} data-testid="report-save" onClick={() => report.save(booking)}>
        {t('save')}
      </MainAction>
      <AppButton variant="text" disabled={report.isStill} onClick={() => report.setView('write')}>
        {t('keepEditing')}
      </AppButton>
    </>
  )
}

/**
 * An exempt booking can arrive here with either text blank, so a blank one is named as empty; a
 * bare label would look like a display error.
 */
function ReviewBlock({ label, text }: { label: string; text: string }) {
  const t = useReportTexts()
  return (
    <div>
      <Eyebrow>{label}</Eyebrow>
      {text ? <WrittenText>{text}</WrittenText> : <MutedText>{t('empty')}</MutedText>}
    </div>
  )
}

/**
 * Closes the booking without a report. The reason is kept apart from notes and outcome, so
 * cancelling returns to 'write' with those untouched.
 */
export function IncompleteStep({ report }: StepProps) {
  const t = useReportTexts()
  const { reason } = report.texts
  // The minimum is measured after trimming, as the reason is sent trimmed: "a " counts as 1 and
  // keeps the button disabled, "ok" counts as 2 and enables it. The maximum is applied by the
  // field to the text as typed.
  return (
    <>
      <Card data-testid="report-incomplete" className="flex flex-col gap-4">
        <div>
          <SectionTitle>{t('incompleteOpen')}</SectionTitle>
          <MutedText>{t('incompleteIntro')}</MutedText>
        </div>
        <WritingField
          label={t('incompleteReason')}
          placeholder={t('incompleteReasonPh')}
          rows={3}
          maxLength={MAX_INCOMPLETE_REASON}
          readOnly={report.isStill}
          value={reason}
          onChange={(text) => report.type({ reason: text })}
        />
      </Card>
      <MainAction
        report={report}
        variant="danger-outline"
        data-testid="incomplete-save"
        disabled={reason.trim().length < MIN_INCOMPLETE_REASON}
        onClick={report.closeIncomplete}
      >
        {t('incompleteSave')}
      </MainAction>
      <AppButton variant="text" disabled={report.isStill} onClick={() => report.setView('write')}>
        {t('incompleteCancel')}
      </AppButton>
    </>
  )
}

/** What was written when somebody else closed the booking, or a save that got no answer did. */
export function LeftoverTexts({ report }: StepProps) {
  const t = useReportTexts()
  // Blank fields are left out, but the text shown is the untrimmed original, so that it can be
  // copied just as it was written.
  const written = (['notes', 'outcome'] as const).filter((field) => report.texts[field].trim())
  if (written.length === 0) return null
  return (
    <Card className="flex flex-col gap-4">
      <SecondaryText>{t('leftover')}</SecondaryText>
      {written.map((field) => (
        <WritingField key={field} readOnly label={t(field)} rows={5} value={report.texts[field]} />
      ))}
    </Card>
  )
}

/** The step's one button, below what went wrong the last time. */
function MainAction({ report, ...button }: StepProps & AppButtonProps) {
  // The caller's props are spread last and win over the defaults: IncompleteStep turns 'primary'
  // into 'danger-outline' this way. A busy prop passed by a caller would likewise replace
  // report.isBusy.
  return (
    <>
      <ProblemNotice data-testid="report-error">{report.problem}</ProblemNotice>
      <AppButton variant="primary" size="lg" block busy={report.isBusy} {...button} />
    </>
  )
}
