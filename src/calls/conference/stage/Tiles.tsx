import { Maximize, Minimize, Monitor } from 'lucide-react'
import { memo } from 'react'
import { displayNameFor } from '#core/people/display-name.ts'
import { isolated } from '#lib/direction-overrides.ts'
import type { ConferenceParticipant } from '#live/conference.ts'
import { RemoteVideoFill, ScreenVideo, SelfVideo } from '#live/pictures/RemoteVideo.tsx'
import { PersonAvatar } from '#ui/avatar/PersonAvatar.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { useAssetUrl } from '#uploads/stored/use-attachment-url.ts'
import { callTileBackground } from '../../tables.ts'
import { HandMark, MicrophoneMark, PersonMenu, PersonName } from '../people/Person.tsx'
import { isLeader, type Moderation } from '../people/roles.ts'
import { useConferenceTexts } from '../texts.ts'

const TILE = 'group relative grid size-full place-items-center overflow-hidden rounded-field'
const CAPTION =
  'flex h-7 min-w-0 items-center gap-1.5 rounded-pill bg-call-glass px-2.5 text-caption font-medium'
const MARK = 'grid size-7 flex-none place-items-center rounded-pill'
const CORNER = 'absolute top-1.5 rounded-pill bg-call-glass text-on-dark hover:bg-call-voice'
/** Shows a tile's buttons while it is pointed at or has the focus; where nothing can hover, always. */
const ON_APPROACH =
  'transition-opacity group-focus-within:!opacity-100 group-hover:!opacity-100 data-[state=open]:!opacity-100 [@media(hover:hover)]:opacity-0'

interface ParticipantTileProps {
  participant: ConferenceParticipant
  isSelf: boolean
  localStream: MediaStream | null
  isVideoOff: boolean
  remoteStream?: MediaStream
  /** The tile is the large one of its layout. */
  fullscreen?: boolean
  canManage: boolean
  isHost: boolean
  moderation: Moderation
  /** With somebody's id to fill the stage, with null to end that. */
  onFullscreen?(id: string | null): void
  /** The tile fills the stage because the viewer asked for it. */
  isChosen?: boolean
}

/** Draws a picture at most: the session plays the sound, whichever tiles there are. */
export const ParticipantTile = memo(function ParticipantTile(props: ParticipantTileProps) {
  const { participant: person, isSelf, localStream, remoteStream, fullscreen, isChosen } = props
  const { onFullscreen, isHost, moderation } = props
  const { t } = useConferenceTexts()
  const name = displayNameFor(person)
  const Resize = isChosen ? Minimize : Maximize
  return (
    <figure
      aria-label={name}
      className={TILE}
      style={{ backgroundImage: callTileBackground(person.userId) }}
    >
      <PersonAvatar
        name={name}
        src={useAssetUrl(person.avatar)}
        size={fullscreen ? 112 : 64}
        className="absolute bg-scrim text-on-dark"
      />
      {isSelf && localStream && !props.isVideoOff && <SelfVideo stream={localStream} />}
      {!isSelf && remoteStream && <RemoteVideoFill userId={person.userId} stream={remoteStream} />}
      <div className="absolute inset-x-2 bottom-2 flex gap-1">
        <span className={`${CAPTION} me-auto`}>
          <PersonName person={person} isSelf={isSelf} tint="text-own-seen" />
        </span>
        {person.isHandRaised && (
          <span className={`${MARK} bg-honey text-brand`}>
            <HandMark />
          </span>
        )}
        {isLeader(person.role) && (
          <span className={`${MARK} ${person.isMuted ? 'bg-error' : 'bg-call-glass'}`}>
            <MicrophoneMark isMuted={person.isMuted} />
          </span>
        )}
      </div>
      {onFullscreen && (isChosen || !fullscreen) && (
        <IconButton
          aria-label={t(isChosen ? 'conference.menu.exitFullscreen' : 'conference.menu.fullscreen')}
          onClick={() => onFullscreen(isChosen ? null : person.id)}
          className={`${CORNER} start-1.5 ${isChosen ? '' : ON_APPROACH}`}
        >
          <Resize aria-hidden="true" size={18} />
        </IconButton>
      )}
      {props.canManage && !isSelf && !fullscreen && (
        <PersonMenu
          {...{ person, isHost, moderation }}
          className={`${CORNER} end-1.5 ${ON_APPROACH}`}
        />
      )}
    </figure>
  )
})

interface ScreenShareTileProps {
  stream: MediaStream | null
  userName: string
  isSelf: boolean
}

export const ScreenShareTile = memo(function ScreenShareTile(props: ScreenShareTileProps) {
  const { t } = useConferenceTexts()
  const caption = props.isSelf
    ? t('conference.screenShare.youSharing')
    : t('conference.screenShare.userScreen', { name: isolated(props.userName) })
  return (
    <figure aria-label={caption} className={`${TILE} bg-call-video`}>
      {props.stream ? (
        <ScreenVideo stream={props.stream} />
      ) : (
        <p className="grid justify-items-center gap-2 text-small text-live-text">
          <Monitor aria-hidden="true" size={32} />
          {t('conference.screenShare.loading')}
        </p>
      )}
      <div className="absolute inset-x-2 bottom-2 flex">
        <span className={CAPTION}>
          <Monitor aria-hidden="true" size={16} className="flex-none" />
          <span className="truncate">{caption}</span>
        </span>
      </div>
    </figure>
  )
})
