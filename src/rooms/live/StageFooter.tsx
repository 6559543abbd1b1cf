import {
  Ellipsis,
  Hand,
  LogOut,
  MessageCircle,
  Mic,
  MicOff,
  MonitorUp,
  Smile,
  Video,
  VideoOff,
} from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { LastComment } from './comments/LastComment.tsx'
import { EventReactionBar } from './parts/Reactions.tsx'
import { StageControlButton } from './parts/StageControlButton.tsx'
import { HandStrip, MutedStrip, OwnStrip } from './parts/StageNews.tsx'
import type { Stage } from './stage/use-stage.ts'
import type { StageView } from './stage-view.ts'

export function StageFooter({ view }: { view: StageView }) {
  const { t } = useTranslation('rooms', { keyPrefix: 'liveV2' })
  const { roomId, eventId, stage, reactions, open } = view
  const { event, roster, onStage, micOn, camOn, isLive } = stage
  const [isReacting, setReacting] = useState(false)
  return (
    <footer className="mx-auto flex w-full max-w-[36rem] flex-none flex-col gap-3 px-gutter pb-[calc(var(--qu-safe-bottom)+0.75rem)] pt-1">
      <OwnNews stage={stage} />
      {isReacting && <EventReactionBar onReact={reactions.react} />}
      {isLive && <LastComment roomId={roomId} eventId={eventId} onPress={() => open('comments')} />}
      <div className="flex flex-wrap justify-center gap-1">
        <StageControlButton
          danger
          icon={<LogOut className="rtl:-scale-x-100" />}
          label={t('ctlLeave')}
          onPress={() => open('leave')}
        />
        {!onStage && event?.raiseHandEnabled && !stage.handRaised && (
          <StageControlButton
            icon={<Hand />}
            label={t('ctlRaiseHand')}
            disabled={stage.busy || !isLive}
            onPress={stage.raiseHand}
          />
        )}
        {onStage && (
          <StageControlButton
            icon={micOn ? <Mic /> : <MicOff />}
            label={t(micOn ? 'ctlMicOn' : 'ctlMicOff')}
            state={t(micOn ? 'on' : 'off')}
            active={micOn}
            disabled={!isLive}
            onPress={stage.toggleStageMic}
          />
        )}
        {stage.hasCamera && (
          <StageControlButton
            icon={camOn ? <Video /> : <VideoOff />}
            label={t(camOn ? 'cameraOn' : 'cameraOff')}
            state={t(camOn ? 'on' : 'off')}
            active={camOn}
            onPress={stage.toggleStageCamera}
          />
        )}
        <StageControlButton
          icon={<Smile />}
          label={t('ctlReact')}
          active={isReacting}
          onPress={() => setReacting(!isReacting)}
        />
        <StageControlButton
          icon={<MessageCircle />}
          label={t('ctlComments')}
          onPress={() => open('comments')}
        />
        {(onStage || roster?.isStaff) && (
          <StageControlButton
            icon={<Ellipsis />}
            label={t('ctlMore')}
            onPress={() => open('controls')}
          />
        )}
      </div>
    </footer>
  )
}

/** That this person was muted, has raised a hand or shares a screen, each with the way to end it. */
function OwnNews({ stage }: { stage: Stage }) {
  const { t } = useTranslation('rooms', { keyPrefix: 'liveV2' })
  const { t: common } = useTranslation()
  return (
    <>
      <MutedStrip stage={stage} text={t('mutedByStaffBar')} wayOut={common('actions.cancel')} />
      <HandStrip stage={stage} text={t('handBar')} wayOut={t('handBarCancel')} />
      {(stage.screenShareStream || stage.roster?.myState?.sharing) && (
        <OwnStrip icon={<MonitorUp aria-hidden="true" />} text={t('shareActiveBar')}>
          <AppButton variant="danger" size="sm" onClick={stage.stopSharing}>
            {t('shareStop')}
          </AppButton>
        </OwnStrip>
      )}
    </>
  )
}
