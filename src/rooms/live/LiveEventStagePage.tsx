import type { TFunction } from 'i18next'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate, useParams } from 'react-router'
import { useLiveEventStore } from '#core/live/live-event-store.ts'
import { roomsErrorOf } from '#core/records/room.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { CoveredStageSign } from '#live/session/CoveredStageSign.tsx'
import { registerSessionEnd } from '#live/session/owner.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { OverlaySchemeContext } from '#ui/overlays/overlay-context.ts'
import { toast } from '#ui/toast.ts'
import { isRefusal } from '../api/requests.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { roomPaths } from '../rules/addresses.ts'
import { eventDenialKey } from '../rules/denials.ts'
import { roomFailureText } from '../rules/labels.ts'
import { liveTheme } from '../rules/live-theme.ts'
import { EventCommentsSheet } from './comments/EventCommentsSheet.tsx'
import { useFloatingReactions } from './parts/floaters.ts'
import { ReconnectingStrip } from './parts/StageNews.tsx'
import { RecordingNotice, StageStatus } from './parts/StageScreens.tsx'
import { StageBody } from './StageBody.tsx'
import { StageFooter } from './StageFooter.tsx'
import { StageHeader } from './StageHeader.tsx'
import { StageSheets } from './sheets/StageSheets.tsx'
import { type Stage, useStage } from './stage/use-stage.ts'
import type { StageSheet, StageView } from './stage-view.ts'
import { mayBeRecorded, useRecordingConsent } from './use-recording-consent.ts'
import './texts.ts'

// Tells the service that the person has left: a minimised event has no screen to do so.
registerSessionEnd('event', ({ roomId, eventId }) => roomsApi.eventLeave(roomId, eventId))

const ON_AIR = 'on-air'

/** What is said in the stage's place, and whether its way back leads to the event or to the room. */
const STATUSES = {
  removed: { title: 'liveV2.removedTitle', body: 'liveV2.removedBody', back: 'room' },
  ended: { title: 'liveV2.endedTitle', body: 'liveV2.endedBody', back: 'event' },
  scheduled: { title: 'liveV2.notStartedTitle', body: 'liveV2.notStartedBody', back: 'event' },
  cancelled: {
    title: 'eventDetails.cancelledTitle',
    body: 'eventDetails.cancelledBody',
    back: 'room',
  },
  displaced: { title: 'liveV2.displacedTitle', body: 'liveV2.displacedBody', back: 'room' },
  unavailable: { title: 'liveV2.unableTitle', body: null, back: 'room' },
  gone: { title: 'eventDetails.notFound', body: null, back: 'room' },
} as const

function statusOf({ end, event, isLive }: Stage) {
  // Whoever waits for the start misses nothing yet that is out of reach.
  if (event?.status === 'scheduled' && end !== 'removed') return event.status
  if (end === 'refused') return 'unavailable'
  return end ?? (event && !isLive ? 'gone' : null)
}

/** Blames the connection only where no answer came; the service gives its own reason. */
function whyUnavailable(refusal: unknown, t: TFunction<'rooms'>): string {
  if (!isRefusal(refusal)) return t('liveV2.unableBody')
  const denial = eventDenialKey(roomsErrorOf(refusal).code)
  return denial ? t(denial) : roomFailureText(refusal, t)
}

export function LiveEventStagePage() {
  const { roomId = '', eventId = '' } = useParams()
  return (
    <OverlaySchemeContext value={liveTheme.sheet}>
      <main className={`flex h-full flex-col overflow-y-auto ${liveTheme.page}`}>
        {/* Nothing that was agreed to, or happened, at one event holds for the next. */}
        <EventStage key={`${roomId}/${eventId}`} roomId={roomId} eventId={eventId} />
      </main>
    </OverlaySchemeContext>
  )
}

function EventStage({ roomId, eventId }: { roomId: string; eventId: string }) {
  const { t } = useTranslation('rooms')
  const navigate = useNavigate()
  const selfId = useAuthStore((auth) => auth.userId)
  const consent = useRecordingConsent(eventId)
  const [sheet, open] = useState<StageSheet>(null)
  const reactions = useFloatingReactions(roomId, eventId)
  const goTo = (place: 'room' | 'event') =>
    void navigate(roomPaths[place](roomId, eventId), { replace: true })

  const stage = useStage({
    roomId,
    eventId,
    mayAttend: consent.covers,
    owner: {
      kind: 'event',
      id: eventId,
      onEnd: () => goTo('room'),
      say: {
        microphoneOn: () => toast.success(t('live.micOnToast'), { id: ON_AIR }),
        deviceFailed: (description) => toast.error(t('live.micStartFailed'), { description }),
        backToListening: () => toast(t('live.backToListening')),
        joinedStage: () => toast.success(t('liveV2.onStageToast')),
        screenTaken: () => open('shareBusy'),
      },
      failed: (error) => roomsErrorOf(error).message ?? t('liveV2.actionFailed'),
    },
  })
  useEffect(() => useLiveEventStore.getState().exitLiveEvent(eventId), [eventId])
  // It stays while the page is hidden, and would go on saying that people hear a microphone that is off.
  useEffect(() => (stage.micOn ? () => toast.dismiss(ON_AIR) : undefined), [stage.micOn])

  const status = statusOf(stage)
  if (status) {
    const { title, body, back } = STATUSES[status]
    const canTryAgain = status === 'unavailable' || status === 'displaced'
    const text = status === 'unavailable' ? whyUnavailable(stage.refusal, t) : body && t(body)
    return (
      <StageStatus key={status} title={t(title)} body={text ?? undefined}>
        {canTryAgain && (
          <AppButton
            variant="primary"
            size="lg"
            busy={stage.isTryingAgain}
            onClick={stage.tryAgain}
          >
            {t('liveV2.tryAgain')}
          </AppButton>
        )}
        <AppButton
          variant={canTryAgain ? 'outline' : 'primary'}
          size="lg"
          onClick={() => goTo(back)}
        >
          {t(status === 'scheduled' ? 'liveV2.backToEvent' : 'liveV2.backToRoom')}
        </AppButton>
      </StageStatus>
    )
  }

  if (stage.event && !consent.covers(stage.event)) {
    const isRecorded = mayBeRecorded(stage.event)
    return (
      <RecordingNotice
        key={String(isRecorded)}
        title={stage.event.title}
        isRecorded={isRecorded}
        isInterruption={consent.isGiven}
        onOk={() => consent.give(isRecorded)}
        onBack={() => goTo('event')}
      />
    )
  }

  const title = stage.event?.title || t('live.fallbackTitle')
  const view: StageView = { roomId, eventId, selfId, stage, reactions, sheet, open }
  function minimise(): void {
    useLiveEventStore.getState().enterLiveEvent({ roomId, eventId, title })
    void navigate(roomPaths.room(roomId))
  }
  function leave(): void {
    stage.leave()
    goTo('room')
  }

  return (
    <div className="mx-auto flex min-h-0 w-full max-w-[56rem] flex-1 flex-col">
      <StageHeader view={view} title={title} onMinimise={minimise} />
      {stage.isReconnecting && <ReconnectingStrip>{t('liveV2.reconnecting')}</ReconnectingStrip>}
      <StageBody view={view} />
      <StageFooter view={view} />
      <EventCommentsSheet
        open={sheet === 'comments'}
        onOpenChange={() => open(null)}
        roomId={roomId}
        eventId={eventId}
        commentsEnabled={stage.isLive && stage.event?.commentsEnabled === true}
        isStaff={stage.roster?.isStaff === true}
        selfId={selfId}
      />
      <StageSheets view={view} onLeave={leave} />
      <CoveredStageSign
        news={[
          stage.micOn && t('liveV2.ctlMicOn'),
          stage.camOn && t('liveV2.cameraOn'),
          stage.screenShareStream !== null && t('liveV2.shareActiveBar'),
        ]}
      />
    </div>
  )
}
