import { useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { FamilyInvitation } from '#account/family/family-records.ts'
import { changeFailureKey, useInvitationAnswer } from '#account/family/use-family-changes.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Eyebrow, MutedText } from '#ui/text/StyledText.tsx'
import { Username } from './MemberParts.tsx'
import { invitationSenderName } from './member-names.ts'

export function FamilyInvitationsSection({ invitations }: { invitations: FamilyInvitation[] }) {
  const { t } = useTranslation('family')
  const id = useId()
  const [failedId, setFailedId] = useState<string | null>(null)
  if (invitations.length === 0) return null
  return (
    <section aria-labelledby={id} className="flex flex-col gap-2">
      <Eyebrow as="h2" id={id} className="mx-2">
        {t('invitations.title')}
      </Eyebrow>
      {invitations.map((invitation) => (
        <InvitationCard
          key={invitation.invitationId}
          invitation={invitation}
          hasFailed={invitation.invitationId === failedId}
          markFailed={setFailedId}
        />
      ))}
    </section>
  )
}

interface InvitationCardProps {
  invitation: FamilyInvitation
  hasFailed: boolean
  markFailed: (invitationId: string | null) => void
}

function InvitationCard({ invitation, hasFailed, markFailed }: InvitationCardProps) {
  const { t } = useTranslation('family')
  const { invitationId, fromUsername } = invitation
  const name = invitationSenderName(invitation)
  const { mutate, isPending, error } = useInvitationAnswer(invitationId, name)
  const answer = (word: 'accept' | 'decline') => {
    markFailed(null)
    mutate(word, { onError: () => markFailed(invitationId) })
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
      {hasFailed && (
        <Notice tone="error" role="alert" className="mt-3">
          {t(changeFailureKey(error, 'invitations.failed'))}
        </Notice>
      )}
      <div className="mt-3 flex gap-2">
        <AppButton variant="brand" size="sm" busy={isPending} onClick={() => answer('accept')}>
          {t('invitations.accept')}
        </AppButton>
        <AppButton variant="text" size="sm" disabled={isPending} onClick={() => answer('decline')}>
          {t('invitations.decline')}
        </AppButton>
      </div>
    </Card>
  )
}
