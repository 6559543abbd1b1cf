import { useIsMutating, useMutation, useQuery, useQueryClient } from '@tanstack/react-query'
import { useTranslation } from 'react-i18next'
import { queryKeys } from '#core/cache/query-keys.ts'
import { currentLanguage } from '#core/language/language.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { isPathSegment } from '#lib/path-segment.ts'
import { toast } from '#ui/toast.ts'
import { supportTicketsApi } from './support-tickets.ts'
import { draftReply, draftTicket, useTicketDrafts } from './ticket-drafts.ts'
import {
  type CreatedTicket,
  type SupportTicket,
  type SupportTicketSummary,
  ticketRef,
  withReply,
} from './ticket-records.ts'
import { type SendOutcome, ticketSender } from './ticket-sender.ts'

const READ_THREAD_EVERY_MS = 20_000
/** Two sentences, and they say what to do next. */
const LONG_TOAST = { duration: 6000 }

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

interface Sending {
  mutationKey: readonly string[]
  send(): Promise<SendOutcome>
  /** Also when the person has left the view meanwhile. */
  onSent(ticket: CreatedTicket): void
  failedText: string
}

function useSending({ mutationKey, send, onSent, failedText }: Sending) {
  const { t } = useTranslation('settings')
  const cache = useQueryClient()
  const { mutate } = useMutation({
    mutationKey,
    networkMode: 'always',
    async mutationFn() {
      const isSamePerson = samePersonCheck()
      const outcome = await send()
      if (!isSamePerson()) return null
      void cache.invalidateQueries({ queryKey: queryKeys.support.all })
      if ('sent' in outcome) {
        onSent(outcome.sent)
        return outcome.sent
      }
      const { failure } = outcome
      if (failure === 'closed') toast(t('support.closedNotice'), LONG_TOAST)
      else if (failure === 'unknown') toast.warning(t('support.unconfirmed'), LONG_TOAST)
      else toast.error(failure === 'unavailable' ? t('support.unavailable') : failedText)
      return null
    },
  })
  // Asked of the cache: whoever leaves the view and comes back must not send it a second time.
  return { send: mutate, isSending: useIsMutating({ mutationKey }) > 0 }
}

/** Sends the draft of a new ticket. */
export function useCreateTicket() {
  const { t } = useTranslation('settings')
  const cache = useQueryClient()
  return useSending({
    mutationKey: queryKeys.support.tickets,
    send() {
      const { category, subject, body } = useTicketDrafts.getState()
      return ticketSender.create(
        { category, subject: subject.trim(), body: body.trim(), locale: currentLanguage() },
        cache.getQueryData<SupportTicketSummary[]>(queryKeys.support.tickets),
      )
    },
    onSent(ticket) {
      // Isolated, or in a Persian sentence the sign would follow the number.
      toast.success(t('support.createdToast', { ref: `\u2066${ticketRef(ticket)}\u2069` }))
      draftTicket({ subject: '', body: '' })
    },
    failedText: t('support.createFailed'),
  })
}

export function useReply(ticket: SupportTicket, text: string) {
  const { t } = useTranslation('settings')
  const cache = useQueryClient()
  const threadKey = queryKeys.support.ticket(ticket.ticketId)
  const body = text.trim()
  return useSending({
    mutationKey: threadKey,
    send: () => ticketSender.reply(ticket, body),
    onSent({ ticketId }) {
      // The next read may be slow or fail: until then the words would stand nowhere.
      cache.setQueryData<SupportTicket>(
        threadKey,
        (thread) => thread && withReply(thread, body, new Date().toISOString()),
      )
      draftReply(ticketId, '')
    },
    failedText: t('support.replyFailed'),
  })
}
