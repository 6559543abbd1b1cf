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
import { draftReply, forgetSentTicket, useTicketDrafts } from './ticket-drafts.ts'
import {
  type CreatedTicket,
  type NewSupportTicket,
  type SupportTicket,
  ticketRef,
  withReply,
} from './ticket-records.ts'
import { ticketWrites } from './ticket-writes.ts'

const READ_THREAD_EVERY_MS = 20_000

/** What a link to the form for a new ticket says, where another names its ticket. */
export const NEW_TICKET = 'new'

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
  onSent(saved: Saved<CreatedTicket, Words>): void
  failedText: string
}

function useSending<Words>({ subject, ticketId, onSent, failedText }: Sending<Words>) {
  const { t } = useTranslation('settings')
  const { pathname } = useLocation()
  return useWrite<CreatedTicket, Words>(subject, {
    path: `${pathname}?ticket=${encodeURIComponent(ticketId)}`,
    says(failure, isUnsure) {
      const code = supportErrorCode(failure)
      if (code === 'support_unavailable') return t('support.unavailable')
      if (code === 'ticket_closed') return t('support.closedNotice')
      return isUnsure ? t('support.unconfirmed') : failedText
    },
    onSaved: onSent,
  })
}

const useReadAgain = () => {
  const cache = useQueryClient()
  return () => cache.invalidateQueries({ queryKey: queryKeys.support.all })
}

/** Sends the draft of a new ticket. */
export function useCreateTicket(onCreated: (ticketId: string) => void) {
  const { t } = useTranslation('settings')
  const refresh = useReadAgain()
  const sending = useSending<NewSupportTicket>({
    subject: 'new support ticket',
    ticketId: NEW_TICKET,
    onSent({ result, carries, isWanted }) {
      // Isolated, or in a Persian sentence the sign would follow the number.
      const ref = `\u2066${ticketRef(result)}\u2069`
      if (forgetSentTicket(carries)) return void toast(t('support.createdEarlier', { ref }))
      toast.success(t('support.createdToast', { ref }))
      if (isWanted) onCreated(result.ticketId)
    },
    failedText: t('support.createFailed'),
  })

  function send() {
    const { category, subject, body } = useTicketDrafts.getState()
    const ticket = {
      category,
      subject: subject.trim(),
      body: body.trim(),
      locale: currentLanguage(),
    }
    void sending.write({ ...ticketWrites.create(ticket), refresh })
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
    onSent({ carries: body }) {
      // The next read may be slow or fail: until then the words would stand nowhere.
      cache.setQueryData<SupportTicket>(
        queryKeys.support.ticket(ticketId),
        (thread) => thread && withReply(thread, body, new Date().toISOString()),
      )
      if (useTicketDrafts.getState().replies.get(ticketId)?.trim() === body)
        draftReply(ticketId, '')
    },
    failedText: t('support.replyFailed'),
  })
  const send = () => void sending.write({ ...ticketWrites.reply(ticket, text.trim()), refresh })
  return { ...sending, send }
}
