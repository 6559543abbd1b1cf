import { useQuery, useQueryClient } from '@tanstack/react-query'
import { useTranslation } from 'react-i18next'
import { useLocation } from 'react-router'
import { queryKeys } from '#core/cache/query-keys.ts'
import { currentLanguage } from '#core/language/language.ts'
import type { Saved } from '#core/writes/create-writes.ts'
import { isPathSegment } from '#lib/path-segment.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { supportErrorCode, supportTicketsApi } from './support-tickets.ts'
import { NEW_TICKET, ticketCategories, ticketDrafts } from './ticket-drafts.ts'
import {
  type CreatedTicket,
  type NewSupportTicket,
  type SupportTicket,
  ticketRef,
  withReply,
} from './ticket-records.ts'
import { ticketWrites } from './ticket-writes.ts'

const READ_THREAD_EVERY_MS = 20_000

// Neither read is ever fresh: staff write at any time, and people come here to see whether they have.

export function useTicketList() {
  return useQuery({
    queryKey: queryKeys.support.tickets,
    queryFn: () => supportTicketsApi.list(),
    staleTime: 0,
  })
}

export function useTicket(ticketId: string) {
  return useQuery({
    queryKey: queryKeys.support.ticket(ticketId),
    queryFn: () => supportTicketsApi.get(ticketId),
    staleTime: 0,
    refetchInterval: READ_THREAD_EVERY_MS,
    // A link may name anything. What cannot be asked for is not worth waiting for.
    ...(!isPathSegment(ticketId) && { retry: false, refetchInterval: false }),
  })
}

interface Sending<Words> {
  subject: string
  /** The ticket that a link back to this form names. */
  ticketId: string
  /** What the form holds now: asked also once its screen has gone. */
  holds(): Words
  onSaved(saved: Saved<CreatedTicket, Words>): void
  failed: string
}

function useSending<Words>({ subject, ticketId, holds, onSaved, failed }: Sending<Words>) {
  const { t } = useTranslation('settings')
  const { pathname } = useLocation()
  const explain = (otherwise?: string) => (failure: unknown) => {
    const code = supportErrorCode(failure)
    if (code === 'support_unavailable') return t('support.unavailable')
    return code === 'ticket_closed' ? t('support.closedNotice') : otherwise
  }
  return useWrite<CreatedTicket, Words>(subject, {
    path: `${pathname}?ticket=${encodeURIComponent(ticketId)}`,
    failed: explain(failed),
    unsure: explain(),
    holds,
    onSaved,
  })
}

const useReadAgain = () => {
  const cache = useQueryClient()
  return () => cache.invalidateQueries({ queryKey: queryKeys.support.all })
}

type Written = Pick<NewSupportTicket, 'category' | 'subject' | 'body'>

export function useCreateTicket(form: Written, onCreated: (ticketId: string) => void) {
  const { t } = useTranslation('settings')
  const refresh = useReadAgain()
  const sending = useSending<Written>({
    subject: 'new support ticket',
    ticketId: NEW_TICKET,
    holds: () => ({ ...ticketCategories.formOf(NEW_TICKET), ...ticketDrafts.formOf(NEW_TICKET) }),
    onSaved({ result, carries: { subject, body }, isWanted }) {
      ticketDrafts.discard(NEW_TICKET, { subject, body })
      // Isolated, or in a Persian sentence the sign would follow the number.
      toast.success(t('support.createdToast', { ref: `\u2066${ticketRef(result)}\u2069` }))
      if (isWanted) onCreated(result.ticketId)
    },
    failed: t('support.createFailed'),
  })

  function send() {
    const ticket = {
      ...form,
      subject: form.subject.trim(),
      body: form.body.trim(),
      locale: currentLanguage(),
    }
    void sending.write({ ...ticketWrites.create(ticket), carries: form, refresh })
  }
  return { ...sending, send }
}

export function useReply(ticket: SupportTicket, text: string) {
  const { t } = useTranslation('settings')
  const cache = useQueryClient()
  const refresh = useReadAgain()
  const { ticketId } = ticket
  const sending = useSending<string>({
    subject: `support ticket ${ticketId}`,
    ticketId,
    holds: () => ticketDrafts.formOf(ticketId).body,
    onSaved({ carries: body }) {
      // The next read may be slow or fail: until then the words would stand nowhere.
      cache.setQueryData<SupportTicket>(
        queryKeys.support.ticket(ticketId),
        (thread) => thread && withReply(thread, body.trim(), new Date().toISOString()),
      )
      ticketDrafts.discard(ticketId, { subject: '', body })
    },
    failed: t('support.replyFailed'),
  })
  const send = () =>
    void sending.write({ ...ticketWrites.reply(ticket, text.trim()), carries: text, refresh })
  return { ...sending, send }
}
