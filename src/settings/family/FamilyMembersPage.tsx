import { Plus, Users } from 'lucide-react'
import { useEffect, useMemo, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { currentMembers, type FamilyMember } from '#account/family/family-records.ts'
import { useFamilyMembers } from '#account/family/use-family-members.ts'
import { isAssistantShell } from '#core/config/feature-flags.ts'
import { addTexts } from '#core/language/language.ts'
import invitationsEn from '#i18n/family/invitations.en.ts'
import invitationsFa from '#i18n/family/invitations.fa.ts'
import en from '#i18n/family/members.en.ts'
import fa from '#i18n/family/members.fa.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { Section } from '#ui/lists/Section.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { RetryNotice } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { toast } from '#ui/toast.ts'
import { AddFamilyMemberSheet } from './AddFamilyMemberSheet.tsx'
import { FamilyInvitationsSection } from './FamilyInvitationsSection.tsx'
import { FamilyMemberSheet } from './FamilyMemberSheet.tsx'
import { MemberRow } from './MemberParts.tsx'
import { unsentNames } from './unsent-names.ts'

addTexts('family', { en, fa })
addTexts('family', { en: invitationsEn, fa: invitationsFa })

/** The people to whom the assistant carries a guardian's messages, and those who ask for the same of them. */
export function FamilyMembersPage() {
  const { t } = useTranslation('family')
  const navigate = useNavigate()
  const { data: list, isError, isPaused, refetch } = useFamilyMembers()
  const members = useMemo(() => (list ? currentMembers(list) : []), [list])
  const [isAdding, setAdding] = useState(false)

  return (
    <main className="mx-auto w-full max-w-[40rem]">
      <ScreenHeader
        title={t('title')}
        onBack={isAssistantShell() ? undefined : () => void navigate('/')}
        backLabel={t('back')}
        trailing={
          <AppButton variant="brand" size="sm" className="me-2" onClick={() => setAdding(true)}>
            <Plus aria-hidden="true" size={18} />
            {t('add.button')}
          </AppButton>
        }
      />
      <div className="flex flex-col gap-6 px-gutter pb-10 pt-2">
        <p className="text-text-secondary">{t('intro')}</p>
        {(isError || (isPaused && !list)) && (
          <RetryNotice onRetry={refetch}>{t('loadError')}</RetryNotice>
        )}
        {!list && !isError && !isPaused && <Skeleton variant="row" aria-label={t('loading')} />}
        {list && (
          <>
            <FamilyInvitationsSection invitations={list.invitations} />
            <FamilyMembersSection members={members} />
          </>
        )}
      </div>
      {isAdding && <AddFamilyMemberSheet members={members} onClose={() => setAdding(false)} />}
    </main>
  )
}

function FamilyMembersSection({ members }: { members: FamilyMember[] }) {
  const { t } = useTranslation('family')
  const [chosen, setChosen] = useState<string | null>(null)
  const shown = members.find(({ memberId }) => memberId === chosen)
  useEffect(() => {
    unsentNames.discardSettled((id) => members.every((one) => one.memberId !== id))
  }, [members])
  const isRemovedElsewhere = chosen !== null && !shown
  useEffect(() => {
    if (!isRemovedElsewhere) return
    toast(t('member.removed'))
    setChosen(null)
  }, [isRemovedElsewhere, t])
  return (
    <Section title={t('members.title')}>
      {members.length === 0 ? (
        <EmptyState
          icon={<Users />}
          title={t('members.emptyTitle')}
          body={t('members.emptyBody')}
        />
      ) : (
        <ListGroup variant="list">
          {members.map((member) => (
            <MemberRow
              key={member.memberId}
              member={member}
              onClick={() => setChosen(member.memberId)}
            />
          ))}
        </ListGroup>
      )}
      {shown && <FamilyMemberSheet member={shown} onClose={() => setChosen(null)} />}
    </Section>
  )
}
