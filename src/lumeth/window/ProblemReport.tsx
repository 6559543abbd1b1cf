import { Check } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { type CreatedTicket, ticketRef } from '#settings/support/ticket-records.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { WritingField } from '#ui/controls/WritingField.tsx'
import {
  bottomSheetClass,
  Sheet,
  SheetContent,
  SheetDescription,
  SheetGrab,
  SheetTitle,
  sheetBodyClass,
  sheetTitleClass,
} from '#ui/overlays/Sheet.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import type { CareSide, CareWindow } from '../api/records.ts'
import { type ProblemReport, useProblemReport } from './use-problem-report.ts'
import { canReportProblem, PROBLEM_REASONS } from './window-actions.ts'
import { clockSpan } from './window-labels.ts'

const NOTE_MAX = 4000

interface EntryProps {
  window: CareWindow
  side: CareSide
  otherParty: string
}

type SheetProps = EntryProps & { form: ProblemReport }

/** The way to support about one window; the other side never sees it. */
export function ProblemReportEntry(props: EntryProps) {
  const { t } = useTranslation('lumeth')
  const form = useProblemReport(props.window.id)
  const { isOpen, problem, isUnsure } = form
  return (
    <>
      {!isOpen && (
        <ProblemNotice isUnsure={isUnsure} className="scroll-mb-20">
          {problem}
        </ProblemNotice>
      )}
      {(problem || canReportProblem(props.window, Date.now())) && (
        <AppButton variant="text" size="sm" aria-haspopup="dialog" onClick={form.open}>
          {t('problem.open')}
        </AppButton>
      )}
      {isOpen && <ProblemReportSheet {...props} form={form} />}
    </>
  )
}

function ProblemReportSheet(props: SheetProps) {
  const { t } = useTranslation('lumeth')
  const { ticket, close } = props.form
  return (
    <Sheet open onOpenChange={(open) => !open && close()}>
      <SheetContent
        side="bottom"
        hideClose
        // People tap beside the sheet to put the keyboard away, and closing drops what they wrote.
        onInteractOutside={(event) => !ticket && event.preventDefault()}
        className={bottomSheetClass}
      >
        <SheetGrab />
        <SheetTitle className={sheetTitleClass}>
          {t(ticket ? 'problem.sentTitle' : 'problem.title')}
        </SheetTitle>
        {ticket ? <SentReport ticket={ticket} form={props.form} /> : <ReportForm {...props} />}
      </SheetContent>
    </Sheet>
  )
}

function ReportForm({ window, side, otherParty, form }: SheetProps) {
  const { t, i18n } = useTranslation('lumeth')
  const { language } = i18n
  const { change, isSending, isStill, isUnsure, problem } = form
  const { reason, note } = form.report
  return (
    <>
      <div className={`${sheetBodyClass} space-y-4`}>
        <SheetDescription>{t('problem.intro')}</SheetDescription>
        <div className="rounded-field bg-cream-warm px-3.5 py-2.5 text-small [overflow-wrap:anywhere]">
          <Eyebrow>{t('problem.windowLabel')}</Eyebrow>
          <DotJoined
            parts={[
              formatDayMonth(window.startsAt, language),
              clockSpan(window, language),
              t('problem.withParty', { name: otherParty }),
            ]}
          />
        </div>
        <fieldset>
          <legend className="mb-2">
            <FieldLabel>{t('problem.reasonLabel')}</FieldLabel>
          </legend>
          <div className="flex flex-wrap gap-x-2 gap-y-3">
            {PROBLEM_REASONS[side].map((one) => (
              <Chip
                key={one}
                pressed={one === reason}
                icon={one === reason && <Check />}
                onClick={() => isStill || change({ reason: one })}
              >
                {t(`problem.reason.${one}`)}
              </Chip>
            ))}
          </div>
        </fieldset>
        <WritingField
          label={t('problem.noteLabel')}
          placeholder={t('problem.notePlaceholder')}
          rows={3}
          maxLength={NOTE_MAX}
          readOnly={isStill}
          value={note}
          onChange={(text) => change({ note: text })}
        />
        <Notice>{t('problem.privacy')}</Notice>
      </div>
      <div className="grid flex-none gap-2 pt-4">
        <ProblemNotice isUnsure={isUnsure}>{problem}</ProblemNotice>
        <AppButton
          variant="brand"
          size="lg"
          busy={isSending}
          disabled={!reason}
          onClick={form.send}
        >
          {t(isSending ? 'problem.sending' : 'problem.send')}
        </AppButton>
        <AppButton data-initial-focus="" size="lg" disabled={isStill} onClick={form.close}>
          {t('problem.close')}
        </AppButton>
      </div>
    </>
  )
}

function SentReport({ ticket, form }: { ticket: CreatedTicket; form: ProblemReport }) {
  const { t } = useTranslation('lumeth')

  function openThread() {
    form.close()
    form.openThread(ticket)
  }

  return (
    <div className="grid gap-2">
      <SheetDescription role="status" className="mb-2">
        {t('problem.sentBody', { ref: `\u2066${ticketRef(ticket)}\u2069` })}
      </SheetDescription>
      <AppButton variant="brand" size="lg" autoFocus onClick={openThread}>
        {t('problem.viewThread')}
      </AppButton>
      <AppButton size="lg" onClick={form.close}>
        {t('problem.close')}
      </AppButton>
    </div>
  )
}
