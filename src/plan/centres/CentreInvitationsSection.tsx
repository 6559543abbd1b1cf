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
import { Card } from '#ui/lists/Card.tsx'
import { ChoiceList } from '#ui/lists/ChoiceList.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import { formatDayMonth } from '#ui/time/format.ts'
import { toast } from '#ui/toast.ts'
import { NoteField, WrittenText } from '../Writing.tsx'
import { accepting, declining } from './changes.ts'
import { FamilyConnectionError, invitationRefusalKey } from './errors.ts'
import { CentreName, EmptyCard, ReadState, RowError, Section } from './Parts.tsx'
import { centreRequestLimits, type DeclineReason } from './records.ts'
import { useCentreChange } from './use-centre-change.ts'

/** By invitation. */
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
  const [refused, setRefused] = useState<{ invitation: ClinicInvitation; code: string } | null>(
    null,
  )
  const [toDecline, setToDecline] = useState<ClinicInvitation | null>(null)
  const invitations = read.data ?? []
  useEffect(() => {
    if (!read.data || toDecline) return
    refusals.discardSettled((invitationId) => read.data.every(({ id }) => id !== invitationId))
  }, [read.data, toDecline])
  const refusal = refused && t(invitationRefusalKey(refused.code))
  // An expired one leaves the list as it is refused, and would seem to have been accepted.
  const hasRefusedLeft = refused && invitations.every(({ id }) => id !== refused.invitation.id)
  const isEmpty = read.isSuccess && invitations.length === 0 && !refused

  function noteFailure(invitation: ClinicInvitation, failure: unknown) {
    const code = failure instanceof FamilyConnectionError ? failure.code : 'generic'
    setRefused(failure ? { invitation, code } : null)
  }

  if (isEmpty && hideWhenEmpty && !toDecline) return null
  return (
    <Section title={title ?? t('invitations.title')}>
      <ReadState read={read} error={t('invitations.error')} />
      {isEmpty && <EmptyCard>{t('invitations.empty')}</EmptyCard>}
      {hasRefusedLeft && refusal && (
        <Card>
          <CentreName name={refused.invitation.clinicName} />
          <RowError>{refusal}</RowError>
        </Card>
      )}
      {invitations.map((invitation) => (
        <InvitationCard
          key={invitation.id}
          invitation={invitation}
          error={invitation.id === refused?.invitation.id ? refusal : null}
          onFailure={(failure) => noteFailure(invitation, failure)}
          onDecline={() => setToDecline(invitation)}
        />
      ))}
      {toDecline && (
        <DeclineInvitationSheet
          invitation={toDecline}
          onClose={() => setToDecline(null)}
          onDeclined={() => {
            setToDecline(null)
            setRefused(null)
            toast(t('decline.done'))
          }}
        />
      )}
    </Section>
  )
}

interface InvitationCardProps {
  invitation: ClinicInvitation
  error: string | null
  onFailure(failure: unknown): void
  onDecline(): void
}

function InvitationCard({ invitation, error, onFailure, onDecline }: InvitationCardProps) {
  const { t, i18n } = useTranslation('connections', { keyPrefix: 'invitations' })
  const { clinicName, patientDisplayName: child, note, expiresAt } = invitation
  const { isBusy, run } = useCentreChange(() => {
    refusals.discard(invitation.id)
    toast.success(t('accepted', { clinic: isolated(clinicName) }))
  }, onFailure)
  return (
    <Card role="group" aria-label={clinicName} className="flex flex-col gap-2">
      <div>
        <CentreName name={clinicName} />
        {child && (
          <p className="text-small text-text-secondary">
            {t('patient', { name: isolated(child) })}
          </p>
        )}
      </div>
      {note && (
        <div className="rounded-field bg-cream-warm px-3.5 py-2.5 text-small">
          <Eyebrow>{t('note')}</Eyebrow>
          <WrittenText>{note}</WrittenText>
        </div>
      )}
      <MutedText>{t('expires', { date: formatDayMonth(expiresAt, i18n.language) })}</MutedText>
      {error && <RowError>{error}</RowError>}
      <div className="grid grid-cols-2 gap-2">
        <AppButton variant="brand" busy={isBusy} onClick={() => void run(accepting(invitation))}>
          {t('accept')}
        </AppButton>
        <AppButton disabled={isBusy} onClick={onDecline}>
          {t('decline')}
        </AppButton>
      </div>
    </Card>
  )
}

interface DeclineInvitationSheetProps {
  invitation: ClinicInvitation
  onClose(): void
  onDeclined(): void
}

function DeclineInvitationSheet({ invitation, onClose, onDeclined }: DeclineInvitationSheetProps) {
  const { t } = useTranslation('connections', { keyPrefix: 'decline' })
  const reasonId = useId()
  const { reason, note } = refusals.useForm(invitation.id)
  const [failure, setFailure] = useState<unknown>(null)
  const { isBusy, run } = useCentreChange(() => {
    refusals.discard(invitation.id)
    onDeclined()
  }, setFailure)
  return (
    <ConfirmSheet
      open
      onOpenChange={onClose}
      tone="brand"
      title={t('title', { clinic: isolated(invitation.clinicName) })}
      confirmLabel={t('send')}
      cancelLabel={t('cancel')}
      busy={isBusy}
      error={failure !== null && t('failed')}
      onConfirm={() => void run(declining(invitation.id, reason, note))}
    >
      <div className="flex flex-col gap-2">
        <FieldLabel id={reasonId}>{t('reasonLabel')}</FieldLabel>
        <ChoiceList
          labelledBy={reasonId}
          choices={centreRequestLimits.declineReasons.map((value) => ({
            value,
            title: t(`reasons.${value}`),
          }))}
          chosen={reason}
          disabled={isBusy}
          onChoose={(value) => refusals.change(invitation.id, { reason: value })}
        />
      </div>
      <NoteField
        label={t('noteLabel')}
        placeholder={t('notePlaceholder')}
        rows={2}
        maxLength={centreRequestLimits.declineNote}
        readOnly={isBusy}
        value={note}
        onChange={(text) => refusals.change(invitation.id, { note: text })}
      />
    </ConfirmSheet>
  )
}
