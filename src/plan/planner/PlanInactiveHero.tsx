import { useQueryClient } from '@tanstack/react-query'
import { Building2, RefreshCw } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { queryKeys } from '#core/cache/query-keys.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { StatePanel } from '#ui/status/StatePanel.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { formatDuration } from '#ui/time/format.ts'
import { CentreInvitationsSection } from '../centres/CentreInvitationsSection.tsx'
import { ManageConnectionsButton } from '../centres/ManageConnectionsButton.tsx'
import { FinePrint } from '../Parts.tsx'
import { planRefreshRemaining, tryStartPlanRefresh } from './refresh-wait.ts'

interface PlanInactiveHeroProps {
  /** Reads the centres again. If there is one now, this screen is gone. */
  onRefresh(): Promise<unknown>
}

export function PlanInactiveHero({ onRefresh }: PlanInactiveHeroProps) {
  const { t } = useTranslation('plan', { keyPrefix: 'inactive' })
  return (
    <>
      <StatePanel
        className="px-2 pb-2 pt-14 [&>p+p]:max-w-[48ch] [&>p+p]:text-small"
        icon={<Building2 />}
        title={t('heroTitle')}
        body={t('heroBody')}
        action={<CheckAgain onRefresh={onRefresh} />}
      />
      <CentreInvitationsSection title={t('invitationsTitle')} hideWhenEmpty />
      <ManageConnectionsButton />
      <FinePrint className="mt-auto pt-4">{t('foot')}</FinePrint>
    </>
  )
}

function CheckAgain({ onRefresh }: PlanInactiveHeroProps) {
  const { t, i18n } = useTranslation('plan', { keyPrefix: 'inactive' })
  const cache = useQueryClient()
  const [note, setNote] = useState<'refreshing' | 'refreshUnchanged' | 'refreshFailed'>()
  const [remaining, setRemaining] = useState(planRefreshRemaining)
  const isBusy = note === 'refreshing'
  const isWaiting = remaining > 0

  useEffect(() => {
    if (!isWaiting) return undefined
    const timer = setInterval(() => setRemaining(planRefreshRemaining()), 1000)
    return () => clearInterval(timer)
  }, [isWaiting])

  async function check() {
    if (!tryStartPlanRefresh()) return
    setRemaining(planRefreshRemaining())
    setNote('refreshing')
    void cache.invalidateQueries({ queryKey: queryKeys.family.invitations() })
    await onRefresh().then(
      () => setNote('refreshUnchanged'),
      () => setNote('refreshFailed'),
    )
  }

  return (
    <>
      <AppButton
        size="sm"
        data-testid="plan-refresh"
        busy={isBusy}
        disabled={isWaiting}
        onClick={check}
      >
        {!isBusy && <RefreshCw aria-hidden="true" size={18} />}
        {t('refresh')}
      </AppButton>
      {(note || isWaiting) && (
        <MutedText
          data-testid="plan-refresh-status"
          className="mx-auto mt-3 max-w-[32ch] tabular-nums"
        >
          {/* Only the note is announced, not every second of the wait. */}
          <span role="status">{note && t(note)}</span>{' '}
          {isWaiting &&
            !isBusy &&
            t('refreshWait', { time: formatDuration(remaining, i18n.language) })}
        </MutedText>
      )}
    </>
  )
}
