import { useQuery } from '@tanstack/react-query'
import { useEffect, useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import {
  type ClinicInvitation,
  centreInvitationsQuery,
} from '#account/family/centre-invitations.ts'
import { keepForms } from '#core/page/kept-forms.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { WritingField } from '#ui/controls/WritingField.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ChoiceList } from '#ui/lists/ChoiceList.tsx'
import { Section } from '#ui/lists/Section.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { useWrite } from '#ui/use-write.ts'
import { accepting, declining, type InvitationAnswer } from './changes.ts'
import { FamilyConnectionError, invitationRefusalKey } from './errors.ts'
import { CentreName, EmptyCard, ReadState, RowProblem } from './Parts.tsx'
import { centreRequestLimits, type DeclineReason } from './records.ts'

/** What is typed for a refusal, by invitation. */
const refusals = keepForms<{ reason: DeclineReason; note: string }>(
  { reason: 'not_now', note: '' },
  ({ note }) => note,
)

interface CentreInvitationsSectionProps {
  title?: string
  hideWhenEmpty?: boolean
}

export function CentreInvitationsSection({ title, hideWhenEmpty }: CentreInvitationsSectionProps) {
  const { t } = useTranslation('connections')
  const read = useQuery(centreInvitationsQuery)
  /** The invitation being answered. It stays when the list drops it: one that expired would seem accepted. */
  const [held, setHeld] = useState<ClinicInvitation | null>(null)
  const invitations = read.data ?? []
  useEffect(() => {
    if (!read.data) return
    const open = [...read.data, ...(held ? [held] : [])]
    refusals.discardSettled((invitationId) => open.every(({ id }) => id !== invitationId))
  }, [read.data, held])
  const hasHeldLeft = held !== null && invitations.every(({ id }) => id !== held.id)
  const shown = hasHeldLeft ? [...invitations, held] : invitations
  const isEmpty = read.isSuccess && shown.length === 0

  if (isEmpty && hideWhenEmpty) return null
  return (
    <Section title={title ?? t('invitations.title')}>
      <ReadState read={read} error={t('invitations.error')} />
      {isEmpty && <EmptyCard>{t('invitations.empty')}</EmptyCard>}
      {shown.map((invitation) => (
        <InvitationCard
          key={invitation.id}
          invitation={invitation}
          hasLeft={hasHeldLeft && invitation === held}
          onHold={setHeld}
        />
      ))}
    </Section>
  )
}

const codeOf = (failure: unknown) => (failure instanceof FamilyConnectionError ? failure.code : '')

interface InvitationCardProps {
  invitation: ClinicInvitation
  /** The invitation is no longer in the list. */
  hasLeft: boolean
  onHold(invitation: ClinicInvitation | null): void
}

function InvitationCard({ invitation, hasLeft, onHold }: InvitationCardProps) {
  const { t, i18n } = useTranslation('connections')
  const { id, clinicName, patientDisplayName: child, note, expiresAt } = invitation
  const [isDeclining, setDeclining] = useState(false)
  const why = refusals.useForm(id)
  const answer = useWrite<InvitationAnswer>(`invitation ${id}`, {
    holds: () => (isDeclining ? why : undefined),
    onSaved({ result }) {
      refusals.discard(id)
      setDeclining(false)
      onHold(null)
      if (result === 'declined') toast(t('decline.done'))
      else toast.success(t('invitations.accepted', { clinic: isolated(clinicName) }))
    },
  })
  const isOver = hasLeft && !isDeclining
  useEffect(() => (isOver ? refusals.discard(id) : undefined), [isOver, id])
  const sheet = isDeclining && (
    <DeclineInvitationSheet
      invitation={invitation}
      answer={answer}
      onClose={() => {
        answer.discard()
        setDeclining(false)
        onHold(null)
      }}
    />
  )
  const problem = !isDeclining && answer.problem
  if (hasLeft) {
    return (
      <>
        {problem && (
          <Card>
            <CentreName name={clinicName} />
            <RowProblem of={answer} />
          </Card>
        )}
        {sheet}
      </>
    )
  }
  return (
    <Card role="group" aria-label={clinicName} className="flex flex-col gap-2">
      <div>
        <CentreName name={clinicName} />
        {child && (
          <p className="text-small text-text-secondary">
            {t('invitations.patient', { name: isolated(child) })}
          </p>
        )}
      </div>
      {note && (
        <div className="rounded-field bg-cream-warm px-3.5 py-2.5 text-small">
          <Eyebrow>{t('invitations.note')}</Eyebrow>
          <WrittenText>{note}</WrittenText>
        </div>
      )}
      <MutedText>
        {t('invitations.expires', { date: formatDayMonth(expiresAt, i18n.language) })}
      </MutedText>
      {!isDeclining && <RowProblem of={answer} />}
      <div className="grid grid-cols-2 gap-2">
        <AppButton
          variant="brand"
          busy={answer.isBusy}
          onClick={() => {
            onHold(invitation)
            void answer.write({
              ...accepting(invitation),
              failed: (failure) => t(invitationRefusalKey(codeOf(failure))),
            })
          }}
        >
          {t('invitations.accept')}
        </AppButton>
        <AppButton
          disabled={answer.isStill}
          onClick={() => {
            answer.discard()
            onHold(invitation)
            setDeclining(true)
          }}
        >
          {t('invitations.decline')}
        </AppButton>
      </div>
      {sheet}
    </Card>
  )
}

interface DeclineInvitationSheetProps {
  invitation: ClinicInvitation
  answer: ReturnType<typeof useWrite<InvitationAnswer>>
  onClose(): void
}

function DeclineInvitationSheet({ invitation, answer, onClose }: DeclineInvitationSheetProps) {
  const { t } = useTranslation('connections')
  const reasonId = useId()
  const { id, clinicName } = invitation
  const { reason, note } = refusals.useForm(id)
  const decline = () =>
    void answer.write({
      ...declining(invitation, { reason, note }),
      failed: (failure) =>
        // That is true also where this very answer had arrived, and could not be looked up.
        codeOf(failure) === 'INVITATION_NOT_PENDING'
          ? t('invitations.refused.INVITATION_NOT_PENDING')
          : t('decline.failed'),
    })
  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      tone="brand"
      title={t('decline.title', { clinic: isolated(clinicName) })}
      confirmLabel={t('decline.send')}
      cancelLabel={t('decline.cancel')}
      busy={answer.isStill}
      error={answer.problem}
      isUnsure={answer.isUnsure}
      onConfirm={decline}
    >
      <div className="flex flex-col gap-2">
        <FieldLabel id={reasonId}>{t('decline.reasonLabel')}</FieldLabel>
        <ChoiceList
          labelledBy={reasonId}
          choices={centreRequestLimits.declineReasons.map((value) => ({
            value,
            title: t(`decline.reasons.${value}`),
          }))}
          chosen={reason}
          disabled={answer.isStill}
          onChoose={(value) => refusals.change(id, { reason: value })}
        />
      </div>
      <WritingField
        label={t('decline.noteLabel')}
        placeholder={t('decline.notePlaceholder')}
        rows={2}
        maxLength={centreRequestLimits.declineNote}
        readOnly={answer.isStill}
        value={note}
        onChange={(text) => refusals.change(id, { note: text })}
      />
    </ConfirmSheet>
  )
}
