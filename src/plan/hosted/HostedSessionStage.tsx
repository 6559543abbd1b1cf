import { Hand, LogOut, Mic, MicOff, Video, VideoOff, X } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import type { HostedSession } from '#core/live/hosted-session-store.ts'
import { isolated } from '#lib/direction-overrides.ts'
import { CoveredStageSign } from '#live/session/CoveredStageSign.tsx'
import type { Stage } from '#rooms/live/stage/use-stage.ts'
import { liveTheme } from '#rooms/rules/live-theme.ts'
import {
  HandStrip,
  LiveChip,
  MutedStrip,
  ReconnectingStrip,
  StageControlButton,
  StageTop,
} from '#rooms/screens.ts'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { ConfirmSheet } from '#ui/overlays/ConfirmSheet.tsx'
import { toast } from '#ui/toast.ts'
import { HostedInvitation } from './HostedInvitation.tsx'
import { EndPanel } from './HostedPanel.tsx'
import { HostedStageBody } from './HostedStageBody.tsx'
import { useHostedStage } from './use-hosted-stage.ts'

interface HostedSessionStageProps extends HostedSession {
  title: string
  centerName: string | null
  onExit(): void
}

const CAN_TRY_AGAIN = ['gone', 'displaced', 'unavailable']

export function HostedSessionStage({
  title,
  centerName,
  onExit,
  ...session
}: HostedSessionStageProps) {
  const { t } = useTranslation('plan', { keyPrefix: 'hosted' })
  const stage = useHostedStage(session, onExit)
  const [isLeaving, setLeaving] = useState(false)

  const kind = stage.end === 'refused' ? 'gone' : stage.end
  if (kind) {
    return (
      <EndPanel
        role="status"
        kind={kind}
        onTryAgain={CAN_TRY_AGAIN.includes(kind) ? stage.tryAgain : undefined}
        isTryingAgain={stage.isTryingAgain}
        onExit={onExit}
      />
    )
  }

  const askToLeave = () => setLeaving(true)
  return (
    <div className="mx-auto flex min-h-0 w-full max-w-[64rem] flex-1 flex-col">
      <Header title={title} centerName={centerName} isLive={stage.isLive} onLeave={askToLeave} />
      {stage.isReconnecting && <ReconnectingStrip>{t('reconnecting')}</ReconnectingStrip>}
      <HostedStageBody stage={stage} title={title} />
      <Footer stage={stage} onLeave={askToLeave} />
      <ConfirmSheet
        open={isLeaving}
        onOpenChange={setLeaving}
        title={t('leaveTitle')}
        description={t('leaveBody')}
        confirmLabel={t('leaveConfirm')}
        cancelLabel={t('leaveStay')}
        onConfirm={() => {
          toast(t('leftToast'))
          stage.leave()
        }}
      />
      <HostedInvitation stage={stage} />
      <CoveredStageSign news={[stage.micOn && t('micOn'), stage.camOn && t('camOn')]} />
    </div>
  )
}

function Header(props: {
  title: string
  centerName: string | null
  isLive: boolean
  onLeave(): void
}) {
  const { title, centerName, isLive, onLeave } = props
  const { t } = useTranslation('plan', { keyPrefix: 'hosted' })
  const kind = t('fallbackTitle')
  const place = centerName && t('subtitle', { center: isolated(centerName) })
  // A session without a name of its own is called by its kind already.
  const subtitle = place || (title !== kind && kind)
  return (
    <StageTop
      wayOut={
        <IconButton aria-label={t('leave')} onClick={onLeave}>
          <X aria-hidden="true" size={22} />
        </IconButton>
      }
      title={title}
      subtitle={subtitle && <span className="truncate">{subtitle}</span>}
    >
      <span className="me-3">{isLive && <LiveChip>{t('liveChip')}</LiveChip>}</span>
    </StageTop>
  )
}

function Footer({ stage, onLeave }: { stage: Stage; onLeave(): void }) {
  const { t } = useTranslation('plan', { keyPrefix: 'hosted' })
  const { event, isLive, onStage, micOn, camOn } = stage
  const isListening = isLive && !onStage && !stage.handRaised
  const mayRaiseHand = isListening && event?.raiseHandEnabled
  const isSpeaker = isLive && onStage
  // Nothing can be opened before the media room is ready, but what is open can always be switched off.
  const mustWait = stage.isJoining && !stage.localStream
  return (
    <footer className="mx-auto flex w-full max-w-[36rem] flex-none flex-col gap-3 px-gutter pb-[calc(var(--qu-safe-bottom)+0.75rem)] pt-2 sideways:max-w-none sideways:flex-row sideways:items-center sideways:justify-center">
      <MutedStrip stage={stage} text={t('mutedByHost')} wayOut={t('dismiss')} />
      {isLive && <HandStrip stage={stage} text={t('handBar')} wayOut={t('handCancel')} />}
      {isListening && (
        <p className={`text-center text-small ${liveTheme.sub}`}>{t('listeningHint')}</p>
      )}
      {event && event.recorded !== null && (
        <p className={`text-center text-small ${liveTheme.sub}`}>
          {t(event.recorded ? 'recorded' : 'notRecorded')}
        </p>
      )}
      <div className="flex flex-wrap justify-center gap-3 sideways:flex-none sideways:flex-nowrap [&>button]:max-w-[6.5rem]">
        <StageControlButton
          danger
          icon={<LogOut className="rtl:-scale-x-100" />}
          label={t('leave')}
          onPress={onLeave}
        />
        {mayRaiseHand && (
          <StageControlButton
            icon={<Hand />}
            label={t('raiseHand')}
            disabled={stage.busy}
            onPress={stage.raiseHand}
          />
        )}
        {isSpeaker && (
          <StageControlButton
            icon={micOn ? <Mic /> : <MicOff />}
            label={t(micOn ? 'micOn' : 'micOff')}
            state={t(micOn ? 'on' : 'off')}
            active={micOn}
            disabled={mustWait}
            onPress={stage.toggleStageMic}
          />
        )}
        {isSpeaker && event?.mediaKind === 'video' && (
          <StageControlButton
            icon={camOn ? <Video /> : <VideoOff />}
            label={t(camOn ? 'camOn' : 'camOff')}
            state={t(camOn ? 'on' : 'off')}
            active={camOn}
            disabled={mustWait}
            onPress={stage.toggleStageCamera}
          />
        )}
      </div>
    </footer>
  )
}
