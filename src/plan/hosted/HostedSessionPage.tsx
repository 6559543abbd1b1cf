import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useLocation, useNavigate, useParams } from 'react-router'
import { nameOrNull } from '#lib/direction-overrides.ts'
import { fieldsOf } from '#lib/readers.ts'
import { endOtherSessions, hasConflictHere } from '#live/session/owner.ts'
import { liveTheme } from '#rooms/rules/live-theme.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { ErrorBoundary } from '#ui/errors/ErrorBoundary.tsx'
import { OverlaySchemeContext } from '#ui/overlays/overlay-context.ts'
import { useLoader } from '#ui/screen/use-loader.ts'
import { planApi } from '../api/plan-api.ts'
import { JoinAddress, JoinLink } from '../Parts.tsx'
import { joinProblemOf } from '../session/join-rules.ts'
import { EndPanel, HostedPanel } from './HostedPanel.tsx'
import { HostedSessionStage } from './HostedSessionStage.tsx'
import './texts.ts'

interface StepProps {
  stepId: string
  onExit(): void
}

export function HostedSessionPage() {
  const { stepId = '' } = useParams()
  const navigate = useNavigate()
  const exit = () => void navigate('/planner', { replace: true })
  return (
    <OverlaySchemeContext value={liveTheme.sheet}>
      <main className={`flex h-full flex-col overflow-y-auto ${liveTheme.page}`}>
        <Entrance key={stepId} stepId={stepId} onExit={exit} />
      </main>
    </OverlaySchemeContext>
  )
}

/** Asks before it ends another session. The planner has done so already; a link or the history has not. */
function Entrance({ stepId, onExit }: StepProps) {
  const { t } = useTranslation('calls', { keyPrefix: 'live.conflict' })
  const [way, setWay] = useState<'taken' | 'ending' | 'free'>(() =>
    hasConflictHere(stepId) ? 'taken' : 'free',
  )
  if (way === 'free') return <Destination stepId={stepId} onExit={onExit} />

  function endAndJoin(): void {
    setWay('ending')
    void endOtherSessions(stepId).then(() => setWay('free'))
  }
  return (
    <HostedPanel role="alertdialog" title={t('title')} body={t('body')} onExit={onExit}>
      <AppButton variant="primary" size="lg" busy={way === 'ending'} onClick={endAndJoin}>
        {t('endAndJoin')}
      </AppButton>
    </HostedPanel>
  )
}

function Destination({ stepId, onExit }: StepProps) {
  const { t } = useTranslation('plan', { keyPrefix: 'hosted' })
  const told = fieldsOf(useLocation().state)
  const { state, reload } = useLoader(['plan', 'join', stepId], () => planApi.join(stepId), {
    once: true,
  })

  if (state.status === 'loading') {
    return <HostedPanel role="status" title={t('preparing')} onExit={onExit} />
  }
  if (state.status === 'error') {
    const { problem } = joinProblemOf(state.failure)
    return (
      <EndPanel
        role="alert"
        kind={problem === 'not_open' ? 'notOpen' : problem}
        onTryAgain={problem === 'unavailable' ? () => void reload() : undefined}
        onExit={onExit}
      />
    )
  }
  const place = state.data
  if (place.kind === 'external_url') {
    return (
      <HostedPanel title={t('externalTitle')} body={t('externalBody')} onExit={onExit}>
        <JoinAddress url={place.url} />
        <JoinLink href={place.href} />
      </HostedPanel>
    )
  }
  return (
    <ErrorBoundary fallback={<EndPanel role="alert" kind="unavailable" onExit={onExit} />}>
      <HostedSessionStage
        key={place.eventId}
        stepId={stepId}
        roomId={place.roomId}
        eventId={place.eventId}
        title={nameOrNull(told.title) ?? t('fallbackTitle')}
        centerName={nameOrNull(told.centerName)}
        onExit={onExit}
      />
    </ErrorBoundary>
  )
}
