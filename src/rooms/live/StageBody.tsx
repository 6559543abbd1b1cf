import { Monitor, User } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { RemoteVideoFill } from '#live/pictures/RemoteVideo.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { keepNoticesOver } from '#ui/screen/keep-notices-over.ts'
import { localizeDigits } from '#ui/time/format.ts'
import type { EventRoster, RosterEntry } from '../api/event-records.ts'
import { liveTheme } from '../rules/live-theme.ts'
import { nameOf } from './parts/LiveFace.tsx'
import { FloatingReactions } from './parts/Reactions.tsx'
import { StageTile } from './parts/StageTile.tsx'
import type { StageView } from './stage-view.ts'

const BESIDE_A_SCREEN = 4
const AUDIENCE_FACES = [1, 2, 3, 4, 5]
const NOTE = `m-auto px-6 py-10 text-center ${liveTheme.sub}`

export function StageBody({ view }: { view: StageView }) {
  const { t } = useTranslation('rooms')
  const { roster, isJoining, isReconnecting } = view.stage
  return (
    <div ref={keepNoticesOver} className="relative min-h-0 flex-1">
      <section
        aria-label={t('liveV2.participantsStage')}
        // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and for most people holds no control.
        tabIndex={0}
        className={`flex h-full flex-col gap-3 overflow-y-auto px-gutter pb-2 -outline-offset-2 transition-opacity duration-base ${isReconnecting ? 'opacity-45' : ''}`}
      >
        {isJoining || !roster ? (
          <p role="status" className={NOTE}>
            {t('liveV2.joining')}
          </p>
        ) : (
          <>
            <Speakers view={view} roster={roster} />
            <Audience count={roster.audienceCount} />
          </>
        )}
      </section>
      {/* The comments cover them. */}
      {view.sheet !== 'comments' && <FloatingReactions store={view.reactions.store} />}
    </div>
  )
}

function Speakers({ view, roster }: { view: StageView; roster: EventRoster }) {
  const { t } = useTranslation('rooms')
  const { stage, selfId, open } = view
  const presenter = roster.stage.find(({ sharing }) => sharing)

  function tileOf(entry: RosterEntry) {
    const { userId } = entry
    const isSelf = userId === selfId
    const hasPicture = isSelf
      ? stage.camOn
      : Boolean(stage.remoteStreams.get(userId)?.getVideoTracks().length)
    const isDirected = roster.isStaff && entry.role === 'speaker' && !isSelf
    return (
      <li key={userId} className="min-w-0">
        <StageTile
          // This device knows better than the roster, and sooner.
          entry={isSelf ? { ...entry, muted: !stage.micOn } : entry}
          isSelf={isSelf}
          isCameraOff={stage.event?.mediaKind === 'video' && !hasPicture}
          ownPicture={isSelf && hasPicture ? stage.localStream : null}
          mini={presenter !== undefined}
          onPress={isDirected ? () => open({ speakerId: userId }) : undefined}
        />
      </li>
    )
  }

  if (roster.stage.length === 0) return <p className={NOTE}>{t('live.waitingForStage')}</p>
  if (!presenter) {
    return (
      <ul className="grid grid-cols-2 gap-3 small:grid-cols-3 medium:grid-cols-4">
        {roster.stage.map(tileOf)}
      </ul>
    )
  }
  const screen = stage.remoteScreenStreams.get(presenter.userId)
  const caption = t('liveV2.sharePresenting', { name: isolated(nameOf(presenter)) })
  return (
    <>
      <div
        className={`relative grid aspect-video min-h-[min(100%,12rem)] w-full place-content-center justify-items-center gap-2 overflow-hidden rounded-card px-4 text-center text-small [&_video]:object-contain ${liveTheme.panel}`}
      >
        <Monitor aria-hidden="true" size={32} className={liveTheme.sub} />
        {caption}
        {screen && <RemoteVideoFill userId={presenter.userId} stream={screen} />}
      </div>
      <ul className="flex justify-center gap-3 py-1">
        {roster.stage.slice(0, BESIDE_A_SCREEN).map(tileOf)}
      </ul>
    </>
  )
}

function Audience({ count }: { count: number }) {
  const { t, i18n } = useTranslation('rooms')
  const digits = (number: number) => localizeDigits(number, i18n.language)
  const faces = AUDIENCE_FACES.filter((place) => place <= count)
  return (
    <div
      role="img"
      aria-label={t('liveV2.participantsAudience', { n: digits(count) })}
      className={`flex min-h-8 flex-none items-center gap-2 text-caption ${liveTheme.sub}`}
    >
      {t('liveV2.audienceLabel')}
      <span className="flex ps-2 text-live-text">
        {count === 0 && digits(0)}
        {faces.map((place) => (
          <span
            key={place}
            className="-ms-2 grid size-8 place-items-center rounded-pill bg-own shadow-[0_0_0_2px_var(--qu-live-page)]"
          >
            <User aria-hidden="true" size={15} />
          </span>
        ))}
      </span>
      {count > faces.length && (
        <Badge dir="ltr" className="min-h-7 text-caption text-live-text">
          +{digits(count - faces.length)}
        </Badge>
      )}
    </div>
  )
}
