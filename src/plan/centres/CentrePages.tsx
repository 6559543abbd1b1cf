import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate, useParams } from 'react-router'
import { featureFlags } from '#core/config/feature-flags.ts'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { statusBarRoom } from '#ui/screen/status-bar-room.ts'
import { useOpening } from '#ui/screen/use-opening.ts'
import { SecondaryText } from '#ui/text/StyledText.tsx'
import { CentreInvitationsSection } from './CentreInvitationsSection.tsx'
import { ClinicProfileView } from './ClinicProfileView.tsx'
import { ClinicRequestsSection } from './ClinicRequestsSection.tsx'
import { FindCentreSection } from './FindCentreSection.tsx'
import { ManageConnectionsButton } from './ManageConnectionsButton.tsx'
import { MyConnectionsSection } from './MyConnectionsSection.tsx'
import { connectionsQuery } from './reads.ts'

export function CentreConnectionsPage() {
  const { t } = useTranslation('connections')
  return (
    <Frame
      title={t('title')}
      backTo={featureFlags.assistantShell() ? undefined : '/settings/centres'}
    >
      <SecondaryText>{t('intro')}</SecondaryText>
      <FindCentreSection>
        <CentreInvitationsSection />
        <MyConnectionsSection />
        <ClinicRequestsSection />
      </FindCentreSection>
    </Frame>
  )
}

export function MyCentresPage() {
  const { t } = useTranslation('connections')
  const { isLoading } = useQuery(connectionsQuery)
  // The list would push it from under a finger.
  const { isOpen } = useOpening('centres', null, !isLoading)
  return (
    <Frame title={t('mine.title')} backTo="/settings">
      <SecondaryText>{t('mine.intro')}</SecondaryText>
      <MyConnectionsSection />
      {isOpen && <ManageConnectionsButton />}
    </Frame>
  )
}

export function ClinicProfilePage() {
  const { t } = useTranslation('connections')
  const { clinicId = '' } = useParams()
  return (
    <Frame title={t('clinic.title')} backTo="/settings/connections">
      <ClinicProfileView key={clinicId} clinicId={clinicId} />
    </Frame>
  )
}

function Frame({
  title,
  backTo,
  children,
}: {
  title: string
  backTo?: string
  children: ReactNode
}) {
  const { t } = useTranslation('connections')
  const navigate = useNavigate()
  return (
    <main className={`mx-auto w-full max-w-[40rem] ${statusBarRoom('/settings')}`}>
      <ScreenHeader
        title={title}
        onBack={backTo ? () => void navigate(backTo) : undefined}
        backLabel={t('back')}
      />
      <div className="flex flex-col gap-6 px-gutter pb-10 pt-2">{children}</div>
    </main>
  )
}
