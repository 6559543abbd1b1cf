import { Radio, Video } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { isolated } from '#lib/direction-overrides.ts'
import { Avatar } from '#ui/avatar/Avatar.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { SectionTitle } from '#ui/text/StyledText.tsx'
import { WrittenText } from '#ui/text/WrittenText.tsx'
import { formatDayMonth, formatTime, localizeDigits } from '#ui/time/format.ts'
import { roomPaths } from '../rules/addresses.ts'
import { EVENT_CHIPS, eventStatusChip } from '../rules/events.ts'
import { initialOf, roomTint } from '../rules/rooms.ts'
import { type KnownEvent, recordingLineKey } from './event-view.ts'
import { LiveBadge } from './LiveBadge.tsx'

interface EventSummaryProps {
  event: KnownEvent
  roomId: string
  room?: { title: string }
  now: number
}

/** What the event is, where, and when. */
export function EventSummary({ event, roomId, room, now }: EventSummaryProps) {
  const { t, i18n } = useTranslation('rooms')
  const navigate = useNavigate()
  const lang = i18n.language
  const state = eventStatusChip(event, now)
  const chip = EVENT_CHIPS[state]
  const isVideo = event.mediaKind === 'video'
  const recordingLine = recordingLineKey(event)
  return (
    <>
      <ListGroup>
        <div className="space-y-2.5 p-4">
          <Badge tone="sage" icon={isVideo ? <Video /> : <Radio />}>
            {t(isVideo ? 'eventDetails.kindVideo' : 'eventDetails.kindVoice')}
          </Badge>
          <SectionTitle
            className={`text-display [overflow-wrap:anywhere] ${state === 'cancelled' ? 'line-through' : ''}`}
          >
            <bdi>{event.title}</bdi>
          </SectionTitle>
          <div className="flex flex-wrap gap-1.5">
            {state === 'live' ? (
              <LiveBadge pulses>{t(chip.key)}</LiveBadge>
            ) : (
              <Badge tone={chip.tone}>{t(chip.key)}</Badge>
            )}
            {event.scope === 'public' && <Badge>{t('eventDetails.scopePublic')}</Badge>}
            {recordingLine && <Badge tone="muted">{t(recordingLine)}</Badge>}
          </div>
        </div>
        {room && (
          <ListRow
            leading={
              <Avatar size={36} tone={roomTint(roomId)} className="grid rounded-sm">
                {initialOf(room.title)}
              </Avatar>
            }
            title={t('eventDetails.inRoom', { room: isolated(room.title) })}
            onClick={() => void navigate(roomPaths.room(roomId))}
          />
        )}
      </ListGroup>
      <Card>
        <dl className="space-y-2">
          <Fact name={t('eventDetails.metaDate')} value={formatDayMonth(event.startAt, lang)} />
          <Fact name={t('eventDetails.metaStart')} value={formatTime(event.startAt, lang)} />
          {event.durationMinutes > 0 && (
            <Fact
              name={t('eventDetails.metaLength')}
              value={t('eventDetails.lengthMin', {
                n: localizeDigits(event.durationMinutes, lang),
              })}
            />
          )}
        </dl>
      </Card>
      {event.description && (
        <Card>
          <WrittenText className="text-text-secondary">{event.description}</WrittenText>
        </Card>
      )}
    </>
  )
}

function Fact({ name, value }: { name: string; value: string }) {
  return (
    <div className="qu-beside items-start">
      <dt className="text-text-muted">{name}</dt>
      <dd className="font-medium">{value}</dd>
    </div>
  )
}
