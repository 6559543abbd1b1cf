/*
 * Collects the category, subject and text of a new support ticket and sends them. What is typed
 * goes straight into two draft stores under the key `NEW_TICKET`, and the fields show what those
 * stores hold; the component keeps no copy in its own state. `useCreateTicket` gets the current
 * values and gives back the send action, the waiting states and the problem to show.
 */
import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { fieldInputClass } from '#ui/controls/field-classes.ts'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { TicketTextField } from './TicketParts.tsx'
import { NEW_TICKET, ticketCategories, ticketDrafts } from './ticket-drafts.ts'
import { SUPPORT_TICKET_CATEGORIES, TICKET_SUBJECT_MAX } from './ticket-records.ts'
import { useCreateTicket } from './use-tickets.ts'

export function NewTicketForm({ onCreated }: { onCreated: (ticketId: string) => void }) {
  const { t } = useTranslation('settings')
  // One id, with a suffix for each field, ties the labels to their inputs.
  const id = useId()
  // The heading has tabIndex -1, so that code can focus it while the Tab key passes it by.
  const heading = useArrivalFocus()
  const { category } = ticketCategories.useForm(NEW_TICKET)
  const { subject, body } = ticketDrafts.useForm(NEW_TICKET)
  // Passed on as typed; the trimming below only decides whether the button can be pressed.
  const form = { category, subject, body }
  const { send, isBusy, isStill, problem } = useCreateTicket(form, onCreated)

  // `isStill` locks the fields and `isBusy` marks the button. The subject becomes read-only rather
  // than disabled, so it can keep the focus. Sending needs a subject and a body that aren't blank:
  // a subject of two spaces leaves the button disabled. An empty subject sets no `dir` and follows
  // the page, while typed text picks its own direction.
  return (
    <div className="flex flex-col gap-5">
      <h2 ref={heading} tabIndex={-1} className="text-lead font-bold text-heading outline-none">
        {t('support.newTicket')}
      </h2>
      <fieldset disabled={isStill}>
        <legend className="mb-2">
          <FieldLabel>{t('support.categoryLabel')}</FieldLabel>
        </legend>
        <div className="flex flex-wrap gap-x-2 gap-y-3">
          {SUPPORT_TICKET_CATEGORIES.map((one) => (
            <Chip
              key={one}
              pressed={one === category}
              onClick={() => ticketCategories.change(NEW_TICKET, { category: one })}
            >
              {t(`support.cat_${one}`)}
            </Chip>
          ))}
        </div>
      </fieldset>
      <div className="flex flex-col gap-1.5">
        <FieldLabel htmlFor={`${id}-subject`}>{t('support.subjectLabel')}</FieldLabel>
        <input
          id={`${id}-subject`}
          dir={subject ? 'auto' : undefined}
          autoComplete="off"
          maxLength={TICKET_SUBJECT_MAX}
          readOnly={isStill}
          value={subject}
          onChange={(event) => ticketDrafts.change(NEW_TICKET, { subject: event.target.value })}
          className={fieldInputClass()}
        />
      </div>
      <div className="flex flex-col gap-1.5">
        <FieldLabel htmlFor={`${id}-body`}>{t('support.bodyLabel')}</FieldLabel>
        <TicketTextField
          id={`${id}-body`}
          readOnly={isStill}
          value={body}
          onChange={(event) => ticketDrafts.change(NEW_TICKET, { body: event.target.value })}
        />
      </div>
      <ProblemNotice tone="warning">{problem}</ProblemNotice>
      <AppButton
        variant="primary"
        size="lg"
        busy={isBusy}
        disabled={!subject.trim() || !body.trim()}
        onClick={send}
      >
        {t(isBusy ? 'support.sending' : 'support.send')}
      </AppButton>
    </div>
  )
}
