import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { Notice } from '#ui/status/Notice.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { formatDayMonth, formatTime } from '#ui/time/format.ts'
import { NewTicketButton, TicketRef, TicketState, TicketTextField } from './TicketParts.tsx'
import { NEW_TICKET, ticketDrafts } from './ticket-drafts.ts'
import type { SupportTicket, SupportTicketMessage } from './ticket-records.ts'
import { useReply } from './use-tickets.ts'

interface TicketThreadProps {
  ticket: SupportTicket
  onNew: () => void
}

export function TicketThread({ ticket, onNew }: TicketThreadProps) {
  const heading = useArrivalFocus()
  return (
    <div className="flex flex-col gap-4">
      <div className="flex flex-wrap items-baseline gap-x-2 gap-y-1">
        <TicketRef ticket={ticket} />
        <h2
          ref={heading}
          tabIndex={-1}
          className="min-w-0 flex-[1_1_7rem] text-lead font-bold text-heading outline-none [overflow-wrap:anywhere]"
        >
          <bdi>{ticket.subject}</bdi>
        </h2>
        <TicketState state={ticket.familyState} />
      </div>
      <div role="log" className="flex flex-col gap-3">
        {ticket.messages.map((message) => (
          <TicketMessage key={message.messageId} message={message} />
        ))}
      </div>
      <ThreadEnd ticket={ticket} onNew={onNew} />
    </div>
  )
}

function TicketMessage({ message }: { message: SupportTicketMessage }) {
  const { t, i18n } = useTranslation('settings')
  const { author, createdAt, body } = message
  const when = [formatDayMonth(createdAt, i18n.language), formatTime(createdAt, i18n.language)]
  return (
    <Card tone={author === 'staff' ? 'info' : 'plain'}>
      <p className="qu-beside items-baseline text-caption text-text-secondary">
        <span className="font-bold">
          {t(author === 'staff' ? 'support.staffName' : 'support.youName')}
        </span>
        <time dateTime={createdAt}>
          <DotJoined parts={when} />
        </time>
      </p>
      <WrittenText className="mt-1">{body}</WrittenText>
    </Card>
  )
}

/** The way to go on: a reply, or a new ticket once this one is closed. */
function ThreadEnd({ ticket, onNew }: TicketThreadProps) {
  const { t } = useTranslation('settings')
  const { ticketId } = ticket
  const { body: text } = ticketDrafts.useForm(ticketId)
  const { body: begun } = ticketDrafts.useForm(NEW_TICKET)
  const { send, isBusy, isStill, isUnsure, problem, discard } = useReply(ticket, text)

  if (ticket.familyState === 'closed') {
    const beginNew = () => {
      const texts = [begun, text].filter((one) => one.trim())
      ticketDrafts.change(NEW_TICKET, { body: texts.join('\n\n') })
      ticketDrafts.discard(ticketId)
      // Or it would be said later that they were not sent, and this ticket be opened, which holds them no more.
      discard()
      onNew()
    }
    return (
      <>
        <Notice>{t('support.closedNotice')}</Notice>
        {text.trim() && (
          <Card className="border-dashed border-input-border">
            <MutedText>{t('support.unsentReply')}</MutedText>
            <WrittenText className="mt-1">{text}</WrittenText>
          </Card>
        )}
        {isUnsure && <ProblemNotice tone="warning">{problem}</ProblemNotice>}
        <NewTicketButton disabled={isStill} onClick={beginNew} />
      </>
    )
  }
  return (
    <>
      <TicketTextField
        aria-label={t('support.replyPlaceholder')}
        placeholder={t('support.replyPlaceholder')}
        readOnly={isStill}
        value={text}
        onChange={(event) => ticketDrafts.change(ticketId, { body: event.target.value })}
      />
      <ProblemNotice tone="warning">{problem}</ProblemNotice>
      <AppButton variant="primary" size="lg" busy={isBusy} disabled={!text.trim()} onClick={send}>
        {t(isBusy ? 'support.sending' : 'support.reply')}
      </AppButton>
    </>
  )
}
