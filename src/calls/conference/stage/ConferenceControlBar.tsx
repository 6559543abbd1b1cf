/*
 * Draws the buttons of a conference from its props and reports each press through a callback,
 * keeping no state of its own. What is offered turns mainly on canSpeak and localStream: a speaker
 * without a stream gets the button to go live, and one with a stream gets microphone, camera and,
 * where the device can do it, screen sharing. Raising a hand depends on allowRaisedHands alone,
 * and the chat button is there in every case.
 */
import {
  Hand,
  type LucideIcon,
  MessageCircle,
  Mic,
  MicOff,
  MonitorUp,
  Radio,
  Video,
  VideoOff,
} from 'lucide-react'
import type { ComponentProps } from 'react'
import { canShareScreen } from '#live/capture/screen.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { useConferenceTexts } from '../texts.ts'
import { DeviceMenu } from './Devices.tsx'

/**
 * 'quiet' is the resting look, 'on' marks something active, such as a raised hand, and 'alarm'
 * marks a microphone or camera that is off. The raised hand count and the device menu borrow
 * 'quiet' too.
 */
const LOOKS = {
  quiet:
    'rounded-pill bg-live-pill text-on-dark ring-1 ring-inset ring-live-hairline hover:bg-live-pill-hover',
  on: 'rounded-pill bg-on-dark text-brand',
  alarm: 'rounded-pill bg-error text-on-dark hover:bg-error-hover',
}

interface KeyProps extends ComponentProps<'button'> {
  Icon: LucideIcon
  label: string
  /**
   * False is allowed so that a caller can write `isMuted && 'alarm'`; it falls back to 'quiet',
   * just as a missing look does.
   */
  look?: keyof typeof LOOKS | false
}

/**
 * `rest` is spread first, so the label and the look win over an aria-label or className passed
 * along with it.
 */
function Key({ Icon, label, look, ...rest }: KeyProps) {
  return (
    <IconButton {...rest} aria-label={label} className={LOOKS[look || 'quiet']}>
      <Icon aria-hidden="true" size={20} />
    </IconButton>
  )
}

interface ConferenceControlBarProps {
  isMuted: boolean
  isVideoOff: boolean
  handRaised: boolean
  isScreenSharing: boolean
  /**
   * Gates the button to go live, the microphone, camera and screen keys, and the count of raised
   * hands. The device menu asks for a stream alone.
   */
  canSpeak: boolean
  allowRaisedHands: boolean
  showChat: boolean
  /** Null until one has gone live. */
  localStream: MediaStream | null
  /**
   * While this is false, the button to go live is disabled and reads as connecting, though its
   * aria-label stays the same.
   */
  isRoomReady: boolean
  /**
   * Shown only to those who can speak, while raising hands is allowed and the count is above zero.
   * Pressing it opens the participants.
   */
  raisedHandCount: number
  onToggleMute(): void
  onToggleVideo(): void
  onToggleHand(): void
  onToggleChat(): void
  onOpenParticipants(): void
  onStartMedia(): void
  onStartScreenShare(): void
  onStopScreenShare(): void
  onDeviceChange(kind: MediaDeviceKind, deviceId: string): void
}

export function ConferenceControlBar(props: ConferenceControlBarProps) {
  const { isMuted, isVideoOff, handRaised, isScreenSharing, canSpeak, localStream } = props
  const { allowRaisedHands, isRoomReady, raisedHandCount } = props
  const { t, counted, digits } = useConferenceTexts()
  return (
    <div className="relative flex flex-none flex-wrap justify-center gap-1.5 px-2 pb-3 pt-1 small:gap-2">
      {canSpeak && !localStream && (
        <AppButton
          variant="primary"
          aria-label={t('conference.controls.goLive')}
          title={t('conference.controls.goLiveTooltip')}
          disabled={!isRoomReady}
          onClick={props.onStartMedia}
          className="rounded-pill"
        >
          <Radio aria-hidden="true" size={20} />
          {t(isRoomReady ? 'conference.controls.goLive' : 'conference.controls.connecting')}
        </AppButton>
      )}
      {canSpeak && localStream && (
        <>
          <Key
            Icon={isMuted ? MicOff : Mic}
            label={t(isMuted ? 'conference.controls.unmute' : 'conference.controls.mute')}
            look={isMuted && 'alarm'}
            onClick={props.onToggleMute}
          />
          <Key
            Icon={isVideoOff ? VideoOff : Video}
            label={t(isVideoOff ? 'conference.controls.cameraOn' : 'conference.controls.cameraOff')}
            look={isVideoOff && 'alarm'}
            onClick={props.onToggleVideo}
          />
          {canShareScreen() && (
            <Key
              Icon={MonitorUp}
              label={t(`conference.controls.${isScreenSharing ? 'stopShare' : 'share'}Screen`)}
              look={isScreenSharing && 'on'}
              onClick={isScreenSharing ? props.onStopScreenShare : props.onStartScreenShare}
            />
          )}
        </>
      )}
      {allowRaisedHands && (
        <Key
          Icon={Hand}
          label={t(handRaised ? 'conference.controls.lowerHand' : 'conference.controls.raiseHand')}
          look={handRaised && 'on'}
          onClick={props.onToggleHand}
        />
      )}
      {canSpeak && allowRaisedHands && raisedHandCount > 0 && (
        <IconButton
          aria-label={t('conference.controls.raisedHands', counted(raisedHandCount))}
          title={t('conference.controls.raisedHandsTooltip', counted(raisedHandCount))}
          onClick={props.onOpenParticipants}
          className={`${LOOKS.quiet} flex w-auto gap-1.5 px-3 font-bold text-own-seen`}
        >
          <Hand aria-hidden="true" size={20} />
          {digits(raisedHandCount)}
          <span className="qu-hand-dot size-2 rounded-pill bg-own-seen" />
        </IconButton>
      )}
      {localStream && (
        <DeviceMenu
          stream={localStream}
          onDeviceChange={props.onDeviceChange}
          className={LOOKS.quiet}
        />
      )}
      <Key
        Icon={MessageCircle}
        label={t('conference.controls.toggleChat')}
        aria-expanded={props.showChat}
        onClick={props.onToggleChat}
      />
    </div>
  )
}
