import { MicOff, Monitor } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { SelfVideo } from '#live/pictures/RemoteVideo.tsx'
import type { RosterEntry } from '../../api/event-records.ts'
import { liveTheme } from '../../rules/live-theme.ts'
import { LiveFace, nameOf, stageRoleKey } from './LiveFace.tsx'

interface StageTileProps {
  entry: RosterEntry
  isSelf: boolean
  /** Only at a video event is there anything to say of a camera. */
  isCameraOff: boolean
  /** The stage shows no pictures but this one, so that its owner knows what goes out. */
  ownPicture?: MediaStream | null
  mini?: boolean
  onPress?: () => void
}

const MARK = `absolute -end-1 grid place-items-center rounded-pill bg-live-page shadow-[inset_0_0_0_1px_var(--qu-live-hairline)]`

export function StageTile({
  entry,
  isSelf,
  isCameraOff,
  ownPicture,
  mini = false,
  onPress,
}: StageTileProps) {
  const { t } = useTranslation('rooms')
  const name = nameOf(entry)
  const mark = `${MARK} ${mini ? 'size-6' : 'size-7'}`
  const Tile = onPress ? 'button' : 'div'
  const look = mini ? 'rounded-pill' : `rounded-card px-2 pb-4 pt-6 ${liveTheme.panel}`
  return (
    <Tile
      {...(onPress && { type: 'button', onClick: onPress })}
      title={mini || onPress ? name : undefined}
      className={`flex size-full flex-col items-center ${look} ${onPress ? liveTheme.pillHover : ''}`}
    >
      <span
        className={`relative flex rounded-pill p-[3px] ${entry.muted ? '' : liveTheme.speakingRing}`}
      >
        <LiveFace person={entry} size={mini ? 48 : 76} />
        {ownPicture && (
          <span className="absolute inset-[3px] overflow-hidden rounded-pill">
            <SelfVideo stream={ownPicture} />
          </span>
        )}
        {entry.muted && (
          <span role="img" aria-label={t('liveV2.mutedBadge')} className={`${mark} -bottom-1`}>
            <MicOff aria-hidden="true" size={15} />
          </span>
        )}
        {entry.sharing && (
          <span className={`${mark} -top-1`}>
            <Monitor aria-hidden="true" size={14} />
          </span>
        )}
      </span>
      <bdi className={mini ? 'sr-only' : 'mt-2.5 max-w-full truncate font-semibold leading-tight'}>
        {name}
      </bdi>
      {!mini && (
        <span className={`flex flex-col items-center text-caption ${liveTheme.sub}`}>
          <span>{t(isSelf ? 'liveV2.youLabel' : stageRoleKey(entry.role))}</span>
          {isCameraOff && <span>{t('liveV2.cameraOff')}</span>}
        </span>
      )}
    </Tile>
  )
}
