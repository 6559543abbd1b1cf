import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { currentLanguage } from '#core/language/language.ts'
import { keepForms } from '#core/page/kept-forms.ts'
import { supportErrorCode } from '#settings/support/support-tickets.ts'
import { type CreatedTicket, TICKET_SUBJECT_MAX } from '#settings/support/ticket-records.ts'
import { ticketWrites } from '#settings/support/ticket-writes.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import type { CareSide } from '../api/records.ts'
import type { PROBLEM_REASONS } from './window-actions.ts'

interface Report {
  reason: (typeof PROBLEM_REASONS)[CareSide][number] | null
  note: string
  /** The report was sent: it stays until support has it. */
  isSent: boolean
}

/** What is typed for a report, by window. */
const reports = keepForms<Report>(
  { reason: null, note: '', isSent: false },
  ({ reason, note, isSent }) => (isSent && reason ? reason : note),
)

/** The report about one window, in a sheet that may be closed before the answer comes. */
export function useProblemReport(windowId: string) {
  const { t } = useTranslation('lumeth')
  const { t: common } = useTranslation()
  const navigate = useNavigate()
  const [isOpen, setOpen] = useState(false)
  const report = reports.useForm(windowId)
  const [ticket, setTicket] = useState<CreatedTicket | null>(null)
  const openThread = ({ ticketId }: CreatedTicket) =>
    void navigate(`/support?ticket=${encodeURIComponent(ticketId)}`)

  function problemOf(failure: unknown, isUnsure: boolean): string {
    if (supportErrorCode(failure) === 'support_unavailable') return t('problem.unavailable')
    return isUnsure ? common('write.unsure') : t('problem.failed')
  }

  const sending = useWrite<CreatedTicket, Report>(`problem ${windowId}`, {
    says(failure, isUnsure, away) {
      const text = problemOf(failure, isUnsure)
      if (!away) return text
      const reason = t(`problem.reason.${away.reason ?? 'other'}`)
      return `${t('problem.subject', { reason })}: ${text}`
    },
    onSaved({ result, carries, isWanted }) {
      reports.discard(windowId, carries)
      // What was written since is a report of its own.
      reports.change(windowId, { isSent: false })
      if (isWanted && isOpen) return setTicket(result)
      const open = { label: common('actions.open'), onClick: () => openThread(result) }
      toast.success(t('problem.sentTitle'), { action: open })
    },
  })

  function send(): Promise<void> | undefined {
    if (!report.reason) return
    const reason = t(`problem.reason.${report.reason}`)
    const note = report.note.trim()
    const ticket = ticketWrites.create({
      category: 'safety',
      subject: t('problem.subject', { reason }).slice(0, TICKET_SUBJECT_MAX),
      body: note ? `${reason}\n\n${note}` : reason,
      locale: currentLanguage(),
      context: { kind: 'care_window', ref: windowId },
    })
    const carries = { ...report, isSent: true }
    reports.change(windowId, carries)
    return sending.write({
      ...ticket,
      carries,
      refresh: () => queryClient.invalidateQueries({ queryKey: queryKeys.support.tickets }),
    })
  }

  // The register forgets a refusal with the screen that has shown it.
  const isRefused = report.isSent && !sending.isRunning
  const problem = sending.problem ?? (isRefused ? t('problem.failed') : null)
  const about = t(`problem.reason.${report.reason ?? 'other'}`)

  return {
    isOpen,
    open: () => setOpen(true),
    /** Drops what was only typed. */
    close() {
      setOpen(false)
      setTicket(null)
      if (!report.isSent) reports.discard(windowId)
    },
    report,
    change: (part: Partial<Report>) => reports.change(windowId, part),
    isSending: sending.isRunning,
    // Beside the buttons of the window it has to say what was not sent.
    problem: problem && !isOpen ? `${about}: ${problem}` : problem,
    send,
    /** Null as long as anything is written that the ticket does not hold. */
    ticket: report.reason ? null : ticket,
    hasSentEarlier: report.reason !== null && ticket !== null,
    openThread,
  }
}

export type ProblemReport = ReturnType<typeof useProblemReport>
