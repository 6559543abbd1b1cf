import { ArrowLeft } from 'lucide-react'
import { serviceClock } from '#realtime/messages/page-messages.ts'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { DotSeparator } from '#ui/text/DotJoined.tsx'
import { useNow } from '#ui/time/use-now.ts'
import { useUrlModal } from '#ui/url-modal.ts'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { HeaderActions } from '../Conference.tsx'
import { LayoutSwitch, type VideoLayout } from '../stage/StageLayout.tsx'
import { useConferenceTexts } from '../texts.ts'
import { RoomSettingsSheet } from './RoomSettingsSheet.tsx'
import { type ConferenceRoom, formatElapsed } from './record.ts'

interface RoomHeaderProps {
  room: ConferenceRoom
  participantCount: number
  videoLayout: VideoLayout
  showLayoutControls: boolean
  onLayoutChange(layout: VideoLayout): void
  /** May ask the last host a question first. */
  onLeaveRoom(): void
  /** Leaves without a question. */
  onBack(): void
  isHost: boolean
}

export function RoomHeader(props: RoomHeaderProps) {
  const { room, isHost, onBack } = props
  const { t, counted } = useConferenceTexts()
  const settings = useUrlModal('room-settings')
  return (
    <>
      <IconButton
        aria-label={t('window.backToChats')}
        onClick={onBack}
        className="-me-2 wide:hidden"
      >
        <ArrowLeft aria-hidden="true" size={22} className="rtl:-scale-x-100" />
      </IconButton>
      <PersonAvatar
        name={room.name}
        src={useAssetUrl(room.avatar)}
        tone="info"
        className="hidden min-[380px]:inline-grid"
      />
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-center gap-x-2">
          {/* Large letters bring the badge below, or little of the name would be left. */}
          <h1 className="qu-cut max-w-max grow basis-20 font-bold leading-tight text-heading small:text-lead">
            <bdi>{room.name}</bdi>
          </h1>
          <Badge tone={room.isLive ? 'error' : 'neutral'}>
            {t(room.isLive ? 'conference.live' : 'conference.scheduled')}
          </Badge>
        </div>
        <p className="text-caption text-text-muted">
          {t('conference.participants', counted(props.participantCount))}
          {room.isLive && room.publishedAt && <RunningTime since={room.publishedAt} />}
        </p>
      </div>
      {props.showLayoutControls && <LayoutSwitch {...props} />}
      <HeaderActions
        onSettings={isHost ? settings.open : undefined}
        leaveLabel={t('conference.leaveRoom')}
        onLeave={props.onLeaveRoom}
      />
      {isHost && (
        <RoomSettingsSheet
          room={room}
          open={settings.isOpen}
          onOpenChange={settings.close}
          onDeactivateSuccess={onBack}
        />
      )}
    </>
  )
}

function RunningTime({ since }: { since: string }) {
  const { digits } = useConferenceTexts()
  const seconds = Math.max(0, Math.floor((useNow(1000) - serviceClock.onDevice(since)) / 1000))
  return (
    <span className="hidden small:inline">
      <DotSeparator />
      <bdi dir="ltr" role="timer" className="tabular-nums">
        {digits(formatElapsed(seconds))}
      </bdi>
    </span>
  )
}
