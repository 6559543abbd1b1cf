import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { FamilyInvitation } from '#account/family/family-records.ts'
import { useInvitationAnswer } from '#account/family/use-family-changes.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Section } from '#ui/lists/Section.tsx'
import { ProblemNotice } from '#ui/status/ProblemNotice.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { Username } from './MemberParts.tsx'
import { invitationSenderName } from './member-names.ts'

export function FamilyInvitationsSection({ invitations }: { invitations: FamilyInvitation[] }) {
  const { t } = useTranslation('family')
  const [pressedId, setPressedId] = useState<string | null>(null)
  if (invitations.length === 0) return null
  return (
    <Section title={t('invitations.title')}>
      {invitations.map((invitation) => (
        <InvitationCard
          key={invitation.invitationId}
          invitation={invitation}
          isOlder={pressedId !== null && invitation.invitationId !== pressedId}
          onAnswer={setPressedId}
        />
      ))}
    </Section>
  )
}

interface InvitationCardProps {
  invitation: FamilyInvitation
  /** Another one was answered since: what went wrong with this one has been read. */
  isOlder: boolean
  onAnswer: (invitationId: string) => void
}

function InvitationCard({ invitation, isOlder, onAnswer }: InvitationCardProps) {
  const { t } = useTranslation('family')
  const { invitationId, fromUsername } = invitation
  const name = invitationSenderName(invitation)
  const { answer, isRunning, isUnsure, problem } = useInvitationAnswer(invitationId, name)
  const press = (word: 'accept' | 'decline') => {
    onAnswer(invitationId)
    void answer(word)
  }
  return (
    <Card tone="honey" className="[overflow-wrap:anywhere]">
      <h3 className="font-bold text-heading">
        <bdi>{name}</bdi>
      </h3>
      <p className="text-small text-text-secondary">{t('invitations.from', { name })}</p>
      {fromUsername && (
        <MutedText>
          <Username username={fromUsername} />
        </MutedText>
      )}
      {!isOlder && (
        <ProblemNotice isUnsure={isUnsure} className="mt-3">
          {problem}
        </ProblemNotice>
      )}
      <div className="mt-3 flex gap-2">
        <AppButton variant="brand" size="sm" busy={isRunning} onClick={() => press('accept')}>
          {t('invitations.accept')}
        </AppButton>
        <AppButton variant="text" size="sm" disabled={isRunning} onClick={() => press('decline')}>
          {t('invitations.decline')}
        </AppButton>
      </div>
    </Card>
  )
}
