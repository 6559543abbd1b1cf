import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { currentLanguage } from '#core/language/language.ts'
import { keepForms } from '#core/page/kept-forms.ts'
import { supportErrorCode } from '#settings/support/support-tickets.ts'
import {
  type CreatedTicket,
  type NewSupportTicket,
  TICKET_SUBJECT_MAX,
} from '#settings/support/ticket-records.ts'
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

  const unavailable = (failure: unknown) =>
    supportErrorCode(failure) === 'support_unavailable' ? t('problem.unavailable') : undefined

  function ticketOf({ reason: key, note }: Report): NewSupportTicket | undefined {
    if (!key) return undefined
    const reason = t(`problem.reason.${key}`)
    return {
      category: 'safety',
      subject: t('problem.subject', { reason }).slice(0, TICKET_SUBJECT_MAX),
      body: note.trim() ? `${reason}\n\n${note.trim()}` : reason,
      locale: currentLanguage(),
      context: { kind: 'care_window', ref: windowId },
    }
  }

  const sending = useWrite<CreatedTicket, NewSupportTicket>(`problem ${windowId}`, {
    about: ({ subject }) => subject,
    failed: (failure) => unavailable(failure) ?? t('problem.failed'),
    unsure: unavailable,
    onSaved({ result, isWanted }) {
      reports.discard(windowId)
      if (isWanted && isOpen) return setTicket(result)
      const open = { label: common('actions.open'), onClick: () => openThread(result) }
      toast.success(t('problem.sentTitle'), { action: open })
    },
    // What was written since is a report of its own.
    onEarlier: () => reports.change(windowId, { isSent: false }),
    holds: () => ticketOf(reports.formOf(windowId)),
  })

  function send(): Promise<void> | undefined {
    const ticket = ticketOf(report)
    if (!ticket) return
    reports.change(windowId, { isSent: true })
    return sending.write({
      ...ticketWrites.create(ticket),
      refresh: () => queryClient.invalidateQueries({ queryKey: queryKeys.support.tickets }),
    })
  }

  // The register forgets a refusal with the screen that has shown it.
  const isRefused = report.isSent && !sending.isBusy
  const problem = sending.problem ?? (isRefused ? t('problem.failed') : null)
  const about = t(`problem.reason.${report.reason ?? 'other'}`)

  return {
    isOpen,
    open: () => setOpen(true),
    /** Drops what is not sent, unless it may still arrive: then nobody knows yet whether it has to be sent again. */
    close() {
      setOpen(false)
      setTicket(null)
      if (sending.carries && !sending.hasFailed) return
      sending.discard()
      reports.discard(windowId)
    },
    report,
    change: (part: Partial<Report>) => reports.change(windowId, part),
    isSending: sending.isBusy,
    isStill: sending.isStill,
    isUnsure: sending.isUnsure,
    // Beside the buttons of the window it has to say what was not sent.
    problem: problem && !isOpen ? `${about}: ${problem}` : problem,
    send,
    ticket,
    openThread,
  }
}

export type ProblemReport = ReturnType<typeof useProblemReport>
