import { LifeBuoy } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { oneOf } from '#lib/readers.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { NewTicketButton, TicketRef, TicketState } from './TicketParts.tsx'
import { SUPPORT_TICKET_CATEGORIES, type SupportTicketSummary } from './ticket-records.ts'

interface TicketListProps {
  tickets: SupportTicketSummary[]
  onOpen: (ticketId: string) => void
  onNew: () => void
}

export function TicketList({ tickets, onOpen, onNew }: TicketListProps) {
  const { t, i18n } = useTranslation('settings')
  if (tickets.length === 0) {
    return (
      <EmptyState
        icon={<LifeBuoy />}
        title={t('support.emptyTitle')}
        body={t('support.emptyBody')}
        action={<NewTicketButton variant="primary" onClick={onNew} />}
      />
    )
  }
  return (
    <ListGroup>
      {tickets.map((ticket) => (
        <ListRow
          key={ticket.ticketId}
          wrap
          title={
            <span className="flex items-baseline gap-2">
              <TicketRef ticket={ticket} />
              <bdi className="truncate">{ticket.subject}</bdi>
            </span>
          }
          caption={
            <DotJoined
              parts={[
                t(`support.cat_${oneOf(SUPPORT_TICKET_CATEGORIES, ticket.category) ?? 'other'}`),
                formatDayMonth(ticket.lastMessageAt ?? ticket.updatedAt, i18n.language),
              ]}
            />
          }
          trailing={<TicketState state={ticket.familyState} />}
          chevron={false}
          onClick={() => onOpen(ticket.ticketId)}
        />
      ))}
    </ListGroup>
  )
}
