import { MicOff } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { displayNameFor } from '#core/people/display-name.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { lookUp } from '#lib/look-up.ts'
import { RemoteVideoFill, SelfVideo } from '#live/pictures/RemoteVideo.tsx'
import type { EventRoster, RosterEntry } from '#rooms/api/event-records.ts'
import type { Stage } from '#rooms/live/stage/use-stage.ts'
import { liveTheme } from '#rooms/rules/live-theme.ts'
import { LiveFace } from '#rooms/screens.ts'
import { keepNoticesOver } from '#ui/screen/keep-notices-over.ts'
import { localizeDigits } from '#ui/time/format.ts'

const ROLES = { host: 'roleHost', cohost: 'roleCohost' } as const

export function HostedStageBody({ stage, title }: { stage: Stage; title: string }) {
  const { t } = useTranslation('plan', { keyPrefix: 'hosted' })
  const { event, roster } = stage

  function content() {
    if (!event) return <Note title={t('notStartedTitle')} body={t('preparing')} />
    if (!stage.isLive) return <Note title={t('notStartedTitle')} body={t('notStartedBody')} />
    if (stage.isJoining || !roster) return <Note body={t('connecting')} />
    return <People stage={stage} roster={roster} />
  }
  return (
    <section
      ref={keepNoticesOver}
      aria-label={title}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: it scrolls, and holds no control.
      tabIndex={0}
      className={`flex min-h-0 flex-1 flex-col overflow-y-auto px-gutter -outline-offset-2 transition-opacity duration-base ${stage.isReconnecting ? 'opacity-45' : ''}`}
    >
      {content()}
    </section>
  )
}

function Note({ title, body }: { title?: string; body: string }) {
  return (
    <div role="status" className="m-auto max-w-sm space-y-2 px-2 py-10 text-center">
      {title && <h2 className="text-display font-bold">{title}</h2>}
      <p className={liveTheme.sub}>{body}</p>
    </div>
  )
}

/** The columns of the tiles: the fewer people there are, the larger are their pictures. */
function gridOf(count: number): string {
  if (count === 1) return 'max-w-[44rem]'
  return count === 2 ? 'small:grid-cols-2' : 'grid-cols-2 medium:grid-cols-3'
}

function People({ stage, roster }: { stage: Stage; roster: EventRoster }) {
  const { t, i18n } = useTranslation('plan', { keyPrefix: 'hosted' })
  const selfId = useAuthStore((auth) => auth.userId)

  function tileOf(entry: RosterEntry) {
    const isSelf = entry.userId === selfId
    const ownStream = stage.camOn ? stage.localStream : null
    return (
      <HostedStageTile
        key={entry.userId}
        // This device knows better than the roster, and sooner.
        entry={isSelf ? { ...entry, muted: !stage.micOn } : entry}
        isSelf={isSelf}
        stream={isSelf ? ownStream : stage.remoteStreams.get(entry.userId)}
        isVideoEvent={stage.event?.mediaKind === 'video'}
      />
    )
  }
  return (
    <div className="my-auto flex flex-col items-center gap-3">
      {roster.stage.length === 0 ? (
        <Note body={t('waitingForStage')} />
      ) : (
        <ul className={`grid w-full gap-3 ${gridOf(roster.stage.length)}`}>
          {roster.stage.map(tileOf)}
        </ul>
      )}
      <p className={`text-caption ${liveTheme.sub}`}>
        {t('listeners')} · {localizeDigits(roster.audienceCount, i18n.language)}
      </p>
    </div>
  )
}

interface HostedStageTileProps {
  entry: RosterEntry
  isSelf: boolean
  stream?: MediaStream | null
  isVideoEvent: boolean
}

/** A picture only: everybody's sound is played by the session, whatever is drawn. */
function HostedStageTile({ entry, isSelf, stream, isVideoEvent }: HostedStageTileProps) {
  const { t } = useTranslation('plan', { keyPrefix: 'hosted' })
  const { userId, displayName, role, muted } = entry
  const picture = stream?.getVideoTracks().length ? stream : null
  return (
    <li
      className={`relative flex aspect-[4/3] min-h-40 w-full min-w-0 flex-col items-center justify-center gap-1.5 overflow-hidden rounded-card pb-8 sideways:aspect-auto sideways:h-48 ${liveTheme.panel}`}
    >
      {picture ? (
        isSelf ? (
          <SelfVideo stream={picture} />
        ) : (
          <RemoteVideoFill userId={userId} stream={picture} />
        )
      ) : (
        <>
          <span className={`flex rounded-pill p-[3px] ${muted ? '' : liveTheme.speakingRing}`}>
            <LiveFace person={entry} size={76} />
          </span>
          {isVideoEvent && (
            <span className={`text-caption ${liveTheme.sub}`}>{t('cameraOff')}</span>
          )}
        </>
      )}
      <p className="absolute bottom-2 start-2 flex max-w-[calc(100%-1rem)] flex-wrap items-center gap-x-1.5 rounded-field bg-live-page px-2.5 py-0.5 text-caption">
        {muted && <MicOff role="img" aria-label={t('muted')} size={14} className="flex-none" />}
        <bdi className="truncate font-semibold">
          {displayNameFor({ name: displayName, userId })}
        </bdi>
        <span className={liveTheme.sub}>
          {t(isSelf ? 'you' : (lookUp(ROLES, role) ?? 'roleSpeaker'))}
        </span>
      </p>
    </li>
  )
}
