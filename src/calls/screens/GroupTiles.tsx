import { MicOff } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { RemoteVideoFill, SelfVideo } from '#live/pictures/RemoteVideo.tsx'
import type { AvatarColours } from '../tables.ts'
import { badgeClass, CallFace } from '../widgets/CallFace.tsx'
import { SpeakingBars } from '../widgets/SpeakingBars.tsx'
import { glassClass } from './CallParts.tsx'
import { type GroupPerson, videoGrid } from './group-people.ts'

export interface Tile extends GroupPerson {
  name: string
  colours: AvatarColours
  isSelf: boolean
  isSpeaking: boolean
  /** The person's stream, while it has a picture to show. */
  picture?: MediaStream
}

const tileClass = ({ state }: Tile) =>
  `relative grid aspect-square place-content-center justify-items-center overflow-hidden rounded-card bg-live-pill ${
    state === 'joined' ? '' : 'opacity-[0.62]'
  }`

/** On a phone held sideways there is room for one row of whole faces between the title and the keys. */
const sidewaysClass =
  'sideways:!max-w-none sideways:!grid-cols-[repeat(auto-fit,9.5rem)] sideways:justify-center'

/** Dimmed with its tile, a tinted face could no longer be read. */
const AWAY_COLOURS = { background: 'var(--qu-call-glass)', color: 'var(--qu-on-dark)' }

function TileFace({ tile, ...rest }: { tile: Tile; size: number; children?: ReactNode }) {
  const { name, state, colours, isSpeaking } = tile
  const shown = state === 'joined' ? colours : AWAY_COLOURS
  return <CallFace {...rest} name={name} colours={shown} isSpeaking={isSpeaking} />
}

function Answer({ state, className }: Pick<Tile, 'state'> & { className?: string }) {
  const { t } = useTranslation('calls')
  return (
    <span
      className={`text-[length:min(var(--qu-type-caption),max(13px,4vw))] leading-snug ${className ?? ''}`}
    >
      {state !== 'joined' && t(`session.${state}Person`)}
    </span>
  )
}

function SoundMark({ isMuted, isSpeaking }: Tile) {
  const { t } = useTranslation('calls')
  if (!isMuted) return isSpeaking && <SpeakingBars active size="xs" />
  return (
    <MicOff
      role="img"
      aria-label={t('controls.muted')}
      size={15}
      className="flex-none text-own-error"
    />
  )
}

export function VideoTiles({ tiles }: { tiles: readonly Tile[] }) {
  const { columns, ...style } = videoGrid(tiles.length)
  return (
    <ul
      style={{ ...style, gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))` }}
      className={`grid w-full ${sidewaysClass}`}
    >
      {tiles.map((tile) => (
        <GroupVideoTile key={tile.userId} tile={tile} columns={columns} />
      ))}
    </ul>
  )
}

function GroupVideoTile({ tile, columns }: { tile: Tile; columns: number }) {
  const { userId, name, picture, isSelf, isSpeaking } = tile
  // A quarter of a phone's width has no room for both a face and words.
  const isCrowded = columns > 3 && tile.state !== 'joined'
  return (
    <li className={tileClass(tile)}>
      {picture && isSelf && <SelfVideo stream={picture} />}
      {picture && !isSelf && <RemoteVideoFill userId={userId} stream={picture} />}
      {!picture && (
        <div className="mb-8 grid justify-items-center gap-1 px-1">
          <div className={isCrowded ? 'hidden small:block' : ''}>
            <TileFace tile={tile} size={columns > 2 ? 36 : 64} />
          </div>
          <Answer state={tile.state} className="text-center !text-micro !leading-tight" />
        </div>
      )}
      <div className="absolute inset-x-2 bottom-2 flex">
        <span className={glassClass}>
          <SoundMark {...tile} />
          <bdi className="truncate">{name}</bdi>
        </span>
      </div>
      {isSpeaking && (
        <span className="absolute inset-0 rounded-card border-[3px] border-call-speaking" />
      )}
    </li>
  )
}

export function VoiceTiles({ tiles }: { tiles: readonly Tile[] }) {
  return (
    <ul className={`grid w-full max-w-[24rem] grid-cols-2 gap-2.5 ${sidewaysClass}`}>
      {tiles.map((tile) => (
        <GroupVoiceTile key={tile.userId} {...tile} />
      ))}
    </ul>
  )
}

function GroupVoiceTile(tile: Tile) {
  const { name, isMuted, isSpeaking } = tile
  return (
    <li className={`${tileClass(tile)} px-2 pt-3`}>
      <TileFace tile={tile} size={76}>
        {(isMuted || isSpeaking) && (
          <span className={badgeClass}>
            <SoundMark {...tile} />
          </span>
        )}
      </TileFace>
      <bdi className="mt-3 max-w-full truncate text-[length:min(var(--qu-type-body),max(16px,5vw))] font-semibold leading-tight">
        {name}
      </bdi>
      <Answer state={tile.state} className="min-h-5" />
    </li>
  )
}

/** The people who are rung, while nobody else is there. */
export function WaitingList({ tiles }: { tiles: readonly Tile[] }) {
  if (tiles.length === 0) return null
  return (
    <div className="grid w-full max-w-[24rem] grid-cols-1 gap-4">
      <div className="flex justify-center">
        {tiles.slice(0, 3).map(({ userId, name, colours }) => (
          <CallFace
            key={userId}
            name={name}
            size={64}
            colours={colours}
            className="-ms-2 ring-[3px] ring-call-voice first:ms-0"
          />
        ))}
      </div>
      <ul className="divide-y divide-live-hairline rounded-card bg-live-pill">
        {tiles.map(({ userId, name, colours, state }) => (
          <li key={userId} className="flex min-h-12 items-center gap-3 pe-4 ps-3">
            <CallFace name={name} size={32} colours={colours} />
            <bdi className="truncate">{name}</bdi>
            <Answer state={state} className="ms-auto flex-none text-live-text" />
          </li>
        ))}
      </ul>
    </div>
  )
}
