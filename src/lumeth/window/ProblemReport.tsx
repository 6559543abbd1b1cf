import { Check } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { statusOf } from '#core/http/failure.ts'
import { currentLanguage } from '#core/language/language.ts'
import { supportTicketsApi } from '#settings/support/support-tickets.ts'
import {
  type CreatedTicket,
  TICKET_SUBJECT_MAX,
  ticketRef,
} from '#settings/support/ticket-records.ts'
import { type SendOutcome, ticketSender } from '#settings/support/ticket-sender.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { useIgnoredSecondTap } from '#ui/controls/second-tap.ts'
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
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import type { CareSide, CareWindow } from '../api/records.ts'
import { WritingField } from '../parts/WritingField.tsx'
import { useAction } from '../use-action.ts'
import { canReportProblem, PROBLEM_REASONS } from './window-actions.ts'
import { clockSpan } from './window-labels.ts'

const NOTE_MAX = 4000

const FAILURE_TEXTS = {
  failed: 'problem.failed',
  closed: 'problem.failed',
  unavailable: 'problem.unavailable',
  unknown: 'care.unsure',
} as const

type Reason = (typeof PROBLEM_REASONS)[CareSide][number]

interface EntryProps {
  window: CareWindow
  side: CareSide
  otherParty: string
}

type SheetProps = EntryProps & { onClose: () => void }

/** The way to support about one window; the other side never sees it. */
export function ProblemReportEntry(props: EntryProps) {
  const { t } = useTranslation('lumeth')
  const [isOpen, setOpen] = useState(false)
  return (
    <>
      {canReportProblem(props.window, Date.now()) && (
        <AppButton variant="text" size="sm" aria-haspopup="dialog" onClick={() => setOpen(true)}>
          {t('problem.open')}
        </AppButton>
      )}
      {isOpen && <ProblemReportSheet {...props} onClose={() => setOpen(false)} />}
    </>
  )
}

function ProblemReportSheet(props: SheetProps) {
  const { t } = useTranslation('lumeth')
  const [ticket, setTicket] = useState<CreatedTicket | null>(null)
  const ignoreSecondTap = useIgnoredSecondTap(ticket)
  return (
    <Sheet open onOpenChange={(open) => !open && props.onClose()}>
      <SheetContent
        side="bottom"
        hideClose
        onClickCapture={ignoreSecondTap}
        // People tap beside the sheet to put the keyboard away, and closing drops what they wrote.
        onInteractOutside={(event) => !ticket && event.preventDefault()}
        className={bottomSheetClass}
      >
        <SheetGrab />
        <SheetTitle className={sheetTitleClass}>
          {t(ticket ? 'problem.sentTitle' : 'problem.title')}
        </SheetTitle>
        {ticket ? (
          <SentReport ticket={ticket} onClose={props.onClose} />
        ) : (
          <ReportForm {...props} onSent={setTicket} />
        )}
      </SheetContent>
    </Sheet>
  )
}

function useReportSending(windowId: string, onSent: (ticket: CreatedTicket) => void) {
  const { t } = useTranslation('lumeth')
  const { busy, run } = useAction()
  const [failure, setFailure] = useState<keyof typeof FAILURE_TEXTS | null>(null)

  const send = (reasonKey: Reason, note: string) =>
    run(async ({ isSamePerson }) => {
      setFailure(null)
      // Reports often read alike: after a lost answer, an earlier one must not pass for this one.
      const known = await supportTicketsApi
        .list()
        .catch((error) => (statusOf(error) === null ? null : []))
      if (!isSamePerson()) return
      const reason = t(`problem.reason.${reasonKey}`)
      const outcome: SendOutcome = known
        ? await ticketSender.create(
            {
              category: 'safety',
              subject: t('problem.subject', { reason }).slice(0, TICKET_SUBJECT_MAX),
              body: note ? `${reason}\n\n${note}` : reason,
              locale: currentLanguage(),
              context: { kind: 'care_window', ref: windowId },
            },
            known,
          )
        : { failure: failure === 'unknown' ? 'unknown' : 'failed' }
      if ('failure' in outcome) return setFailure(outcome.failure)
      void queryClient.invalidateQueries({ queryKey: queryKeys.support.tickets })
      onSent(outcome.sent)
    })

  return { busy, failure, send }
}

function ReportForm({
  window,
  side,
  otherParty,
  onClose,
  onSent,
}: SheetProps & { onSent: (ticket: CreatedTicket) => void }) {
  const { t, i18n } = useTranslation('lumeth')
  const { language } = i18n
  const [reason, setReason] = useState<Reason | null>(null)
  const [note, setNote] = useState('')
  const { busy, failure, send } = useReportSending(window.id, onSent)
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
                onClick={() => setReason(one)}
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
          readOnly={busy}
          value={note}
          onChange={setNote}
        />
        <Notice>{t('problem.privacy')}</Notice>
      </div>
      <div className="grid flex-none gap-2 pt-4">
        {failure && (
          <Notice tone="error" role="alert">
            {t(FAILURE_TEXTS[failure])}
          </Notice>
        )}
        <AppButton
          variant="brand"
          size="lg"
          busy={busy}
          disabled={!reason}
          onClick={() => reason && send(reason, note.trim())}
        >
          {t(busy ? 'problem.sending' : 'problem.send')}
        </AppButton>
        <AppButton data-initial-focus="" size="lg" disabled={busy} onClick={onClose}>
          {t('problem.close')}
        </AppButton>
      </div>
    </>
  )
}

function SentReport({ ticket, onClose }: { ticket: CreatedTicket; onClose: () => void }) {
  const { t } = useTranslation('lumeth')
  const navigate = useNavigate()

  function openThread() {
    onClose()
    void navigate(`/support?ticket=${encodeURIComponent(ticket.ticketId)}`)
  }

  return (
    <div className="grid gap-2">
      <SheetDescription role="status" className="mb-2">
        {t('problem.sentBody', { ref: `\u2066${ticketRef(ticket)}\u2069` })}
      </SheetDescription>
      <AppButton variant="brand" size="lg" autoFocus onClick={openThread}>
        {t('problem.viewThread')}
      </AppButton>
      <AppButton size="lg" onClick={onClose}>
        {t('problem.close')}
      </AppButton>
    </div>
  )
}
