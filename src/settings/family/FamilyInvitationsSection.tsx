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

const without = (all: FamilyInvitation[], { invitationId }: FamilyInvitation) =>
  all.filter((one) => one.invitationId !== invitationId)

export function FamilyInvitationsSection({ invitations }: { invitations: FamilyInvitation[] }) {
  const { t } = useTranslation('family')
  /** What was answered here and is not known to be done, the newest first. It stays until the page is left. */
  const [answered, setAnswered] = useState<FamilyInvitation[]>([])
  const newestId = answered[0]?.invitationId
  // By their age, so that none moves when another has gone.
  const shown = [...invitations, ...invitations.reduce(without, answered)].sort((one, other) =>
    one.createdAt.localeCompare(other.createdAt),
  )
  if (shown.length === 0) return null
  return (
    <Section title={t('invitations.title')}>
      {shown.map((invitation) => (
        <InvitationCard
          key={invitation.invitationId}
          invitation={invitation}
          isOlder={newestId !== undefined && invitation.invitationId !== newestId}
          onPress={() => setAnswered((all) => [invitation, ...without(all, invitation)])}
          onDone={() => setAnswered((all) => without(all, invitation))}
        />
      ))}
    </Section>
  )
}

interface InvitationCardProps {
  invitation: FamilyInvitation
  /** Another one was answered since: what went wrong with this one has been read. */
  isOlder: boolean
  onPress: () => void
  onDone: () => void
}

function InvitationCard({ invitation, isOlder, onPress, onDone }: InvitationCardProps) {
  const { t } = useTranslation('family')
  const { invitationId, fromUsername } = invitation
  const name = invitationSenderName(invitation)
  const { answer, isOpen, isStill, isUnsure, problem } = useInvitationAnswer(
    invitationId,
    name,
    onDone,
  )
  const press = (word: 'accept' | 'decline') => {
    onPress()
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
      {!(isOlder && isOpen) && (
        <ProblemNotice isUnsure={isUnsure || !isOpen} className="mt-3">
          {problem}
        </ProblemNotice>
      )}
      {isOpen && (
        <div className="mt-3 flex gap-2">
          <AppButton variant="brand" size="sm" busy={isStill} onClick={() => press('accept')}>
            {t('invitations.accept')}
          </AppButton>
          <AppButton variant="text" size="sm" disabled={isStill} onClick={() => press('decline')}>
            {t('invitations.decline')}
          </AppButton>
        </div>
      )}
    </Card>
  )
}
