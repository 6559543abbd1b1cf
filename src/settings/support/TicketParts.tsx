import { Plus } from 'lucide-react'
import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton, type AppButtonProps } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'
import {
  type CreatedTicket,
  type SupportTicketState,
  TICKET_BODY_MAX,
  ticketRef,
} from './ticket-records.ts'

const TONES = { open: 'info', answered: 'honey', resolved: 'sage', closed: 'neutral' } as const

export function TicketState({ state }: { state: SupportTicketState }) {
  const { t } = useTranslation('settings')
  return <Badge tone={TONES[state]}>{t(`support.state_${state}`)}</Badge>
}

export function TicketRef({ ticket }: { ticket: CreatedTicket }) {
  return (
    <bdi dir="ltr" className="flex-none text-small font-medium text-text-muted">
      {ticketRef(ticket)}
    </bdi>
  )
}

export function NewTicketButton(props: AppButtonProps) {
  const { t } = useTranslation('settings')
  return (
    <AppButton {...props}>
      <Plus aria-hidden="true" size={18} />
      {t('support.newTicket')}
    </AppButton>
  )
}

export function TicketTextField(props: ComponentProps<'textarea'>) {
  return (
    <Textarea
      maxLength={TICKET_BODY_MAX}
      {...props}
      className="max-h-[50vh] min-h-[7rem] rounded-field border-[1.5px] px-3.5 py-3 medium:text-body"
    />
  )
}
