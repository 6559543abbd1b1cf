import { Bell, Radio } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import type { RoomEvent } from '../../api/event-records.ts'
import { useRoomText } from '../../manage/RoomManageUiParts.tsx'
import { roomChoices } from '../choices.ts'
import type { RoomChange } from '../use-room-actions.ts'

interface RoomEventsPanelProps {
  roomId: string
  events: readonly RoomEvent[]
  busy: boolean
  change: RoomChange
  onJoinLive: (event: RoomEvent) => void
  onOpen: (event: RoomEvent) => void
}

export function RoomEventsPanel({ events, ...props }: RoomEventsPanelProps) {
  const { t } = useTranslation('rooms')
  if (events.length === 0) {
    return <p className="py-3 text-center text-small text-text-muted">{t('events.empty')}</p>
  }
  return (
    <Card padded={false}>
      <ul aria-label={t('room.events')} className="divide-y divide-hairline">
        {events.map((event) => (
          <EventRow key={event.eventId} event={event} {...props} />
        ))}
      </ul>
    </Card>
  )
}

type EventRowProps = Omit<RoomEventsPanelProps, 'events'> & { event: RoomEvent }

function EventRow({ roomId, event, busy, change, onJoinLive, onOpen }: EventRowProps) {
  const { t, stamp } = useRoomText()
  const { eventId, status, mediaKind, reminderSet, handRaised } = event
  const isCancelled = status === 'cancelled'
  const when = status === 'live' ? t('events.liveNow') : stamp(event.startAt)
  const isKnownKind = mediaKind === 'voice' || mediaKind === 'video'
  return (
    <li className="flex items-center gap-2 px-3 py-2">
      <button
        type="button"
        onClick={() => onOpen(event)}
        className="min-h-tap min-w-0 flex-1 rounded-sm text-start"
      >
        <span className="flex flex-wrap items-center gap-x-2">
          <span
            className={`qu-cut max-w-full text-small font-bold ${isCancelled ? 'text-text-muted line-through' : 'text-heading'}`}
          >
            <bdi>{event.title}</bdi>
          </span>
          {isCancelled && <Badge className="min-h-5">{t('eventDetails.chipCancelled')}</Badge>}
        </span>
        <span className="block text-caption text-text-muted">
          <DotJoined parts={[when, isKnownKind ? t(`events.kind.${mediaKind}`) : mediaKind]} />
        </span>
      </button>
      {status === 'scheduled' && (
        <Toggle
          isOn={reminderSet}
          busy={busy}
          onClick={() =>
            change(roomChoices.reminder(roomId, eventId, !reminderSet), t('events.reminderFailed'))
          }
        >
          <Bell aria-hidden="true" size={16} />
          {t(reminderSet ? 'events.reminderOn' : 'events.remindMe')}
        </Toggle>
      )}
      {status === 'live' && (
        <>
          <Toggle
            isOn={handRaised}
            busy={busy}
            onClick={() =>
              change(roomChoices.hand(roomId, eventId, !handRaised), t('events.handFailed'))
            }
          >
            {t(handRaised ? 'events.handRaised' : 'events.raiseHand')}
          </Toggle>
          <AppButton variant="danger" size="sm" className={PILL} onClick={() => onJoinLive(event)}>
            <Radio aria-hidden="true" size={16} />
            {t('events.joinLive')}
          </AppButton>
        </>
      )}
    </li>
  )
}

const PILL = 'gap-1.5 rounded-pill px-3 text-caption aria-disabled:opacity-45'

interface ToggleProps {
  isOn: boolean
  busy: boolean
  onClick: () => void
  children: ReactNode
}

function Toggle({ isOn, busy, ...rest }: ToggleProps) {
  return (
    <AppButton
      {...rest}
      variant={isOn ? 'brand' : 'outline'}
      size="sm"
      aria-disabled={busy}
      className={PILL}
    />
  )
}
