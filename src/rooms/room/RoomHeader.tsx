import { type ReactNode, useId } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { useLiveEventStore } from '#core/live/live-event-store.ts'
import { safeHttpUrl } from '#lib/safe-http-url.ts'
import { BackButton } from '#ui/controls/BackButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { useScreenHeader } from '#ui/screen/screen-header.ts'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import type { RoomPreview, RoomSponsor } from '../api/records.ts'
import { useRoomText } from '../manage/RoomManageUiParts.tsx'
import { roomPaths } from '../rules/addresses.ts'
import { roomCategoryLabel } from '../rules/labels.ts'
import { roomChoices } from './choices.ts'
import { PinnedEventBanner } from './events/PinnedEventBanner.tsx'
import type { RoomActions } from './use-room-actions.ts'

export interface RoomViewProps {
  roomId: string
  room: RoomPreview
  actions: RoomActions
}

interface RoomHeaderProps extends RoomViewProps {
  /** A member's buttons, beside the title. */
  children?: ReactNode
}

export function RoomHeader({ roomId, room, children }: RoomHeaderProps) {
  const { t, digits } = useRoomText()
  const navigate = useNavigate()
  const { memberCount: count } = room
  const members = t('room.members', { count, num: digits(count) })
  const factsId = useId()
  const title = <bdi>{room.title}</bdi>
  const onBack = () => void navigate(roomPaths.directory)
  // A layout's own bar has no space for a member's buttons: they stay in the row below it.
  const hasBar = useScreenHeader(null)
  return (
    <header className={`flex-none ${hasBar ? '' : 'pt-safe-top'}`}>
      {!hasBar && <h1 className="sr-only">{title}</h1>}
      <div className={`flex flex-wrap items-center ${hasBar ? 'pe-1 ps-gutter' : 'min-h-14 px-1'}`}>
        {!hasBar && <BackButton onClick={onBack} />}
        <button
          type="button"
          aria-label={t('details.title')}
          aria-describedby={factsId}
          disabled={!room.isMember}
          onClick={() => void navigate(roomPaths.details(roomId))}
          className="min-h-tap min-w-0 flex-[1_1_3rem] rounded-field text-start"
        >
          {!hasBar && <span className="qu-cut font-bold leading-tight text-heading">{title}</span>}
          {hasBar && room.isMember && (
            <span className="block truncate text-small font-semibold leading-tight text-teal">
              {t('details.title')}
            </span>
          )}
          <span id={factsId} className="block truncate text-caption leading-tight text-text-muted">
            <DotJoined
              parts={[members, room.language.toUpperCase(), roomCategoryLabel(room.category, t)]}
            />
          </span>
        </button>
        <div className="ms-auto flex flex-none">{children}</div>
      </div>
    </header>
  )
}

/** What everybody finds below the header: the sponsor and the pinned event. */
export function RoomStrips({ roomId, room, actions }: RoomViewProps) {
  const { t } = useTranslation('rooms')
  const navigate = useNavigate()
  const { pinnedEvent: event, sponsored } = room
  const attending = useLiveEventStore(({ live }) => live?.eventId === event?.eventId)
  return (
    <div className="flow-root">
      {room.visibility === 'public' && sponsored?.text && <SponsoredStrip {...sponsored} />}
      {event && (
        <PinnedEventBanner
          {...{ event, attending }}
          isMember={room.isMember}
          busy={actions.busy}
          onRemind={() =>
            actions.change(
              roomChoices.reminder(roomId, event.eventId, true),
              t('events.reminderFailed'),
              t('banner.remindToast'),
            )
          }
          onView={() => void navigate(roomPaths.event(roomId, event.eventId))}
          onJoinLive={() => void navigate(roomPaths.live(roomId, event.eventId))}
        />
      )}
    </div>
  )
}

/** The sponsor's text. It is a link only where the sponsor gave a web address. */
function SponsoredStrip({ text, url }: RoomSponsor) {
  const { t } = useTranslation('rooms')
  const href = safeHttpUrl(url)
  const textId = useId()
  const look = 'flex min-h-tap items-center gap-2.5 px-gutter text-small text-text-secondary'
  const copy = 'min-w-full flex-none whitespace-nowrap pe-10'
  const content = (
    <>
      <Badge>{t('sponsored.label')}</Badge>
      <span className="qu-loop flex min-w-0 flex-1 overflow-hidden">
        <span id={textId} className={copy}>
          <bdi>{text}</bdi>
        </span>
        <span aria-hidden="true" className={copy}>
          <bdi>{text}</bdi>
        </span>
      </span>
    </>
  )
  if (!href) return <p className={look}>{content}</p>
  return (
    <a
      href={href}
      target="_blank"
      rel="noopener noreferrer"
      aria-label={t('sponsored.aria')}
      aria-describedby={textId}
      className={look}
    >
      {content}
    </a>
  )
}
