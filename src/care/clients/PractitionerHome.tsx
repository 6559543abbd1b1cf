import { Plus, Users } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate, useSearchParams } from 'react-router'
import { PractitionerVerificationNotice } from '#account/licence/PractitionerVerificationNotice.tsx'
import { useAccountName } from '#account/menu/AccountFace.tsx'
import { PRACTITIONER_HOME } from '#core/navigation/tabs.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { fieldsOf } from '#lib/readers.ts'
import { GrowthSkeleton } from '#skills/screens.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { PullToRefresh } from '#ui/screen/PullToRefresh.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { AddFamilySheet, InviteFamilyButtons } from '../invite/AddFamily.tsx'
import { PractitionerInvitePage } from '../invite/InvitePage.tsx'
import { useLicenceGate } from '../invite/use-licence-gate.ts'
import { PractitionerClientList } from './PractitionerClientList.tsx'
import '../practitioner-texts.ts'

/** A practitioner's first tab: their clients, or the code that invites one more. */
export function PractitionerHome() {
  const navigate = useNavigate()
  const [params] = useSearchParams()
  const { state } = useLocation()
  if (params.get('view') !== 'invite') {
    const invite = () => void navigate('?view=invite', { state: { fromHome: true } })
    return <PractitionerClientsHome onInvite={invite} />
  }
  const goBack = () =>
    void (fieldsOf(state).fromHome ? navigate(-1) : navigate(PRACTITIONER_HOME, { replace: true }))
  return <PractitionerInvitePage onBack={goBack} />
}

function PractitionerClientsHome({ onInvite }: { onInvite: () => void }) {
  const { t } = useTranslation(['common', 'auth', 'care'])
  const name = useAccountName()
  const gate = useLicenceGate()
  const [isAdding, setAdding] = useState(false)
  return (
    <main className="flex flex-1 flex-col">
      <ScreenHeader
        title={t('nav.tabs.clients')}
        subtitle={t('auth:practitionerHome.greeting', { name: isolated(name) })}
        trailing={
          gate === 'open' && (
            <IconButton
              aria-label={t('care:practitioner.addAria')}
              aria-haspopup="dialog"
              className="me-2 rounded-pill bg-cta text-on-dark hover:bg-cta-hover"
              onClick={() => setAdding(true)}
            >
              <Plus aria-hidden="true" size={22} />
            </IconButton>
          )
        }
      />
      <PullToRefresh className="flex-1">
        <div className="mx-auto w-full max-w-[40rem] px-gutter pb-10 pt-2">
          {gate === 'unknown' && <GrowthSkeleton />}
          {gate === 'locked' && <PractitionerVerificationNotice />}
          {gate === 'open' && (
            <PractitionerClientList
              empty={
                <Card padded={false}>
                  <EmptyState
                    icon={<Users />}
                    title={t('auth:practitionerHome.emptyTitle')}
                    body={t('auth:practitionerHome.emptyBody')}
                    action={<InviteFamilyButtons onInvite={onInvite} />}
                  />
                </Card>
              }
            />
          )}
        </div>
      </PullToRefresh>
      <AddFamilySheet open={isAdding} onOpenChange={setAdding} onInvite={onInvite} />
    </main>
  )
}
