import { Check, Mic, Play, Radio, Video } from 'lucide-react'
import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { Link, useNavigate } from 'react-router'
import { isolated } from '#lib/direction-overrides.ts'
import { isPathSegment } from '#lib/path-segment.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { RowTile } from '#ui/lists/ListRow.tsx'
import { formatToman } from '#ui/text/money.ts'
import { MutedText } from '#ui/text/StyledText.tsx'
import type { PublicEvent } from '../api/event-records.ts'
import { EventStart } from '../event/EventStart.tsx'
import { LiveBadge } from '../event/LiveBadge.tsx'
import { RegisterButton } from '../event/RegisterButton.tsx'
import { useEventRegistration } from '../payment/use-event-registration.ts'
import { roomPaths } from '../rules/addresses.ts'
import { eventPriceOf, eventPrimaryAction } from '../rules/events.ts'
import { roomTint } from '../rules/rooms.ts'

interface EventCardProps {
  event: PublicEvent
  lang: string
}

export function EventCard({ event, lang }: EventCardProps) {
  const { t } = useTranslation('rooms', { keyPrefix: 'eventsTab' })
  const titleId = useId()
  const action = eventPrimaryAction(event)
  const price = eventPriceOf(event)
  const head = <EventHead event={event} lang={lang} titleId={titleId} />
  return (
    <Card role="article" aria-labelledby={titleId} className="space-y-3 p-4">
      {isPathSegment(event.roomId) ? (
        <Link to={roomPaths.event(event.roomId, event.eventId)} className="block rounded-sm">
          {head}
        </Link>
      ) : (
        head
      )}
      <div className="flex flex-wrap items-center gap-2">
        <div className="flex grow items-center gap-1.5">
          <Badge>{price > 0 ? formatToman(price, lang) : t('free')}</Badge>
          {event.registered && action !== 'registered' && (
            <Badge tone="sage" icon={<Check />}>
              {t('registeredChip')}
            </Badge>
          )}
        </div>
        <EventAction event={event} action={action} />
      </div>
    </Card>
  )
}

function EventHead({ event, lang, titleId }: EventCardProps & { titleId: string }) {
  const { t } = useTranslation('rooms', { keyPrefix: 'eventsTab' })
  const isLive = event.status === 'live'
  const isCancelled = event.status === 'cancelled'
  const Kind = event.mediaKind === 'video' ? Video : Mic
  return (
    <div className="flex gap-3">
      <RowTile
        tone={isLive ? 'error' : roomTint(event.roomId || event.eventId)}
        className="size-16 rounded-field [&_svg]:size-7"
      >
        {isLive ? <Radio /> : <Kind />}
      </RowTile>
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <h3
            id={titleId}
            className={`font-semibold leading-tight [overflow-wrap:anywhere] ${isCancelled ? 'text-text-muted line-through' : 'text-heading'}`}
          >
            <bdi>{event.title}</bdi>
          </h3>
          {isLive && <LiveBadge pulses>{t('secLive')}</LiveBadge>}
          {isCancelled && <Badge>{t('cancelled')}</Badge>}
        </div>
        {event.roomTitle && (
          <MutedText className="truncate">
            {t('byRoom', { room: isolated(event.roomTitle) })}
          </MutedText>
        )}
        <p className="text-small font-medium">
          <EventStart startAt={event.startAt} lang={lang} />
        </p>
      </div>
    </div>
  )
}

interface EventActionProps {
  event: PublicEvent
  action: ReturnType<typeof eventPrimaryAction>
}

function EventAction({ event, action }: EventActionProps) {
  const { t } = useTranslation('rooms', { keyPrefix: 'eventsTab' })
  const navigate = useNavigate()
  const { roomId, eventId } = event
  const { register, busy, toldPrice } = useEventRegistration(eventId, roomId)
  const details = roomPaths.event(roomId, eventId)
  const leadingTo = (address: string) =>
    ({
      size: 'sm',
      disabled: !isPathSegment(roomId),
      onClick: () => void navigate(address),
    }) as const

  switch (action) {
    case 'joinLive':
      return (
        <AppButton variant="primary" {...leadingTo(roomPaths.live(roomId, eventId))}>
          {t('ctaJoinLive')}
        </AppButton>
      )
    case 'register':
      return (
        <RegisterButton size="sm" event={event} busy={busy} value={toldPrice} onRegister={register}>
          {t('ctaRegister')}
        </RegisterButton>
      )
    case 'registered':
      return (
        <AppButton
          {...leadingTo(details)}
          className="border-transparent bg-sage-tint text-sage-text"
        >
          {t('ctaRegistered')}
        </AppButton>
      )
    case 'watchRecording':
      return (
        <AppButton {...leadingTo(`${details}?recording=1`)}>
          <Play aria-hidden="true" size={16} />
          {t('ctaWatch')}
        </AppButton>
      )
    case 'full':
      return <Chip aria-disabled="true">{t('ctaFull')}</Chip>
    case 'recordingProcessing':
      return <MutedText>{t('recordingProcessing')}</MutedText>
    default:
      return null
  }
}
