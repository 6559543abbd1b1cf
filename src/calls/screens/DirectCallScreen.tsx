import { Video, VideoOff, Volume2 } from 'lucide-react'
import { type ReactNode, type RefObject, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { useIsRtl } from '#core/language/use-text-direction.ts'
import type { ActiveCallSession } from '#core/records/call.ts'
import { RemoteVideoFill, SelfVideo } from '#live/pictures/RemoteVideo.tsx'
import { nameInCall } from '../call-names.ts'
import { isUnanswered, peerOf } from '../records.ts'
import { calls } from '../signalling/page-calls.ts'
import { badgeClass, CallFace } from '../widgets/CallFace.tsx'
import { CallKey, EndKey } from '../widgets/CallKey.tsx'
import { useDraggablePip } from '../widgets/draggable-pip.ts'
import { SpeakingBars } from '../widgets/SpeakingBars.tsx'
import {
  type ShowSurfaceToast,
  SurfaceToastView,
  useSurfaceToast,
} from '../widgets/SurfaceToast.tsx'
import { useSpeakerToggle } from '../widgets/speaker-toggle.ts'
import {
  CallClock,
  CallProblem,
  CallTop,
  CameraKey,
  glassClass,
  MicKey,
  PulsingDot,
} from './CallParts.tsx'
import { useCallRoom } from './call-room.ts'
import { UpgradeCard, useVideoUpgrade } from './VideoUpgrade.tsx'

/** A call between two people. */
export function DirectCallScreen({ session }: { session: ActiveCallSession }) {
  const { call, connectedAt } = session
  const { t } = useTranslation('calls')
  const root = useRef<HTMLDivElement>(null)
  const room = useCallRoom(session)
  const { surfaceToast, showSurfaceToast } = useSurfaceToast()

  const peer = peerOf(session)
  const present = room.others.find(({ userId }) => userId === peer.userId) ?? room.others[0]
  const peerId = present?.userId ?? peer.userId ?? ''
  const name = nameInCall(call.conversationId, { userId: peerId, name: peer.name ?? present?.name })
  const upgrade = useVideoUpgrade(call, room, name, showSurfaceToast)

  const stream = room.remoteStreams.get(peerId)
  const hasPicture = !!stream?.getVideoTracks().length
  const isVideo = call.kind === 'video'
  const isRinging = isUnanswered(session)
  const iSpeak = room.isSpeaking(room.me)
  const peerSpeaks = room.isSpeaking(peerId)

  let status: ReactNode = t(isRinging ? 'session.ringing' : 'session.connecting')
  if (present) status = t('session.connectingAudio')
  if (present && stream && connectedAt !== null) status = <CallClock since={connectedAt} />
  if (room.reconnecting) status = t('status.reconnecting')

  return (
    <div ref={root} className="relative flex min-h-0 flex-1 flex-col">
      {stream && <RemoteVideoFill userId={peerId} stream={stream} />}
      <CallTop canMinimize={connectedAt !== null} isOnPicture={hasPicture}>
        {hasPicture && (
          <p className={`${glassClass} !min-h-9 !px-4 !text-small`}>
            <bdi className="truncate">{name}</bdi> · <span className="flex-none">{status}</span>
          </p>
        )}
      </CallTop>

      {/* It scrolls rather than push the key that ends the call off the screen. */}
      <div className="relative flex min-h-0 flex-1 flex-col items-center overflow-y-auto px-gutter text-center before:min-h-4 before:flex-1 after:min-h-4 after:flex-1 sideways:before:hidden sideways:after:min-h-0 [&>*]:flex-none">
        {!hasPicture && (
          <>
            <CallFace
              name={name}
              size={128}
              isRinging={!present}
              isSpeaking={peerSpeaks}
              className={`low:hidden ${present ? 'mb-8' : 'mb-[min(5.5rem,8vh)]'}`}
            />
            <h2 className="relative line-clamp-2 text-hero font-bold [overflow-wrap:anywhere]">
              <bdi>{name}</bdi>
            </h2>
            <p className="mt-1 flex items-center gap-2 text-lead text-live-text">
              {room.reconnecting && <PulsingDot />}
              {status}
            </p>
            <p role="status" className="text-small text-live-sub">
              {room.reconnecting && t('status.reconSub')}
              {room.restored && t('status.restored')}
            </p>
            <SpeakingBars active={peerSpeaks} size="md" className="mt-3" />
          </>
        )}
        {hasPicture && peerSpeaks && (
          <p className={`${glassClass} absolute bottom-3 start-gutter`}>
            <SpeakingBars active />
            <bdi>{name}</bdi>
          </p>
        )}
      </div>

      {room.localStream && !room.isCameraOff && (
        <SelfView root={root} stream={room.localStream} isSpeaking={iSpeak} />
      )}

      <div className="relative mx-auto flex min-h-0 w-full max-w-[26rem] flex-col gap-2 overflow-y-auto px-gutter pb-2 empty:hidden sideways:absolute sideways:inset-x-0 sideways:bottom-[calc(var(--qu-safe-bottom)+6.25rem)] sideways:max-h-[calc(100%-6.75rem)] [&>*]:flex-none">
        <CallProblem problem={room.problem} />
        <UpgradeCard upgrade={upgrade} />
        <SurfaceToastView toast={surfaceToast} />
        {isVideo && room.isCameraOff && room.localStream && (
          <p className={`${glassClass} self-center`}>
            <VideoOff aria-hidden="true" size={15} />
            {t('upgrade.camOffTag')}
          </p>
        )}
      </div>

      <div
        className={`relative mx-auto grid w-full max-w-[26rem] flex-none justify-items-center gap-3 rounded-t-sheet pb-[calc(var(--qu-safe-bottom)+1rem)] pt-4 sideways:flex sideways:items-end sideways:justify-center sideways:gap-2 sideways:pb-[calc(var(--qu-safe-bottom)+0.5rem)] sideways:pt-2 ${
          hasPicture ? 'bg-call-glass' : ''
        }`}
      >
        <div className="flex gap-2">
          <MicKey room={room}>
            {iSpeak && (
              <span className={badgeClass}>
                <SpeakingBars active size="xs" />
              </span>
            )}
          </MicKey>
          <SpeakerKey say={showSurfaceToast} />
          {isVideo ? (
            <CameraKey room={room} caption={t('controls.video')} />
          ) : (
            <CallKey
              Icon={Video}
              caption={t('controls.video')}
              aria-disabled={!present || upgrade.isBusy}
              isDimmed={!present}
              onClick={present && upgrade.request}
            />
          )}
        </div>
        <EndKey size="lg" isCancel={isRinging} onClick={() => void calls.hangUp()} />
      </div>
    </div>
  )
}

function SpeakerKey({ say }: { say: ShowSurfaceToast }) {
  const { t } = useTranslation('calls')
  const { speakerOn, toggleSpeaker, speakerSupported } = useSpeakerToggle()
  const wasTold = useRef(false)
  function onClick() {
    if (speakerSupported) toggleSpeaker()
    else if (!wasTold.current) say(t('controls.speakerUnsupported'))
    wasTold.current = true
  }
  return (
    <CallKey
      Icon={Volume2}
      caption={t('controls.speaker')}
      look={speakerOn ? 'on' : 'quiet'}
      aria-pressed={speakerOn}
      isDimmed={!speakerSupported}
      onClick={onClick}
    />
  )
}

interface SelfViewProps {
  root: RefObject<HTMLElement | null>
  stream: MediaStream
  isSpeaking: boolean
}

function SelfView({ root, stream, isSpeaking }: SelfViewProps) {
  const { style, handlers } = useDraggablePip(root, useIsRtl())
  return (
    <div
      {...handlers}
      style={style}
      className={`absolute overflow-hidden rounded-card border-2 bg-call-voice shadow-float ${
        isSpeaking ? 'border-call-speaking' : 'border-on-dark'
      }`}
    >
      <SelfVideo stream={stream} />
      <SpeakingBars active={isSpeaking} size="xs" className="absolute bottom-2 start-2" />
    </div>
  )
}
