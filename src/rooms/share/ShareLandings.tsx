import { useQuery } from '@tanstack/react-query'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { Link, Navigate } from 'react-router'
import { useIsFamilyToken } from '#core/session/page-session.ts'
import { openingAs } from '#lib/app-path.ts'
import { isPathSegment } from '#lib/path-segment.ts'
import { BrandWordmark } from '#ui/brand/BrandWordmark.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { Button } from '#ui/controls/Button.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { formatToman } from '#ui/text/money.ts'
import { Eyebrow, MutedText, ScreenTitle, SecondaryText } from '#ui/text/StyledText.tsx'
import { eventsApi } from '../api/events-api.ts'
import { EVENTS_QUERY_KEYS, ROOMS_QUERY_KEYS } from '../api/keys.ts'
import type { RoomShareCard } from '../api/records.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { EventStart } from '../event/EventStart.tsx'
import { roomPaths } from '../rules/addresses.ts'
import { eventPriceOf } from '../rules/events.ts'
import './texts.ts'

const CARD_READ = { retry: false, staleTime: 60_000 }

const pageClass =
  'flex min-h-screen flex-col items-center justify-center gap-8 bg-page px-gutter py-14 text-center'

export function RoomShareLanding({ roomId }: { roomId: string }) {
  const { data: card } = useQuery({
    queryKey: ROOMS_QUERY_KEYS.shareCard(roomId),
    queryFn: () => roomsApi.shareCard(roomId),
    ...CARD_READ,
  })
  return <Invitation texts="share" card={card} />
}

export function EventShareLanding({ eventId }: { eventId: string }) {
  const { t, i18n } = useTranslation('rooms')
  const { data: card } = useQuery({
    queryKey: EVENTS_QUERY_KEYS.shareCard(eventId),
    queryFn: () => eventsApi.shareCard(eventId),
    ...CARD_READ,
  })
  const price = card ? eventPriceOf(card) : 0
  return (
    <Invitation texts="eventShare" card={card}>
      {card?.startAt && (
        <p className="font-medium">
          <EventStart startAt={card.startAt} lang={i18n.language} />
        </p>
      )}
      {card && (
        <Badge tone={price > 0 ? 'honey' : 'sage'}>
          {price > 0 ? formatToman(price, i18n.language) : t('eventShare.landingFree')}
        </Badge>
      )}
    </Invitation>
  )
}

interface InvitationProps {
  texts: 'share' | 'eventShare'
  card: RoomShareCard | null | undefined
  children?: ReactNode
}

function Invitation({ texts, card, children }: InvitationProps) {
  const { t } = useTranslation('rooms')
  return (
    <main className={pageClass}>
      <BrandWordmark className="text-[40px]" />
      <Card className="flex w-full max-w-[24rem] flex-col items-center gap-3 p-6 [overflow-wrap:anywhere]">
        <Eyebrow>{t(`${texts}.landingKicker`)}</Eyebrow>
        <ScreenTitle dir="auto">{card?.title || t(`${texts}.landingGenericTitle`)}</ScreenTitle>
        {children}
        <SecondaryText dir="auto">
          {card?.description || t(`${texts}.landingGenericBody`)}
        </SecondaryText>
        <Button
          asChild
          className="mt-2 h-[3.25rem] w-full rounded-field bg-cta text-body font-bold hover:bg-cta-hover"
        >
          <Link to="/login">{t(`${texts}.landingSignIn`)}</Link>
        </Button>
        <MutedText>{t(`${texts}.landingHint`)}</MutedText>
      </Card>
    </main>
  )
}

/** Leads from a link, which names only the event, to the event's page, which lies below its room. */
export function EventShareRedirect({ eventId }: { eventId: string }) {
  const { t } = useTranslation('rooms')
  const isFamily = useIsFamilyToken()
  const { data: event, isPending } = useQuery({
    queryKey: EVENTS_QUERY_KEYS.one(eventId),
    queryFn: () => eventsApi.get(eventId),
    retry: false,
    // Offline it would wait on a page that has no way out.
    networkMode: 'always',
  })
  if (isPending) {
    return (
      <main className={pageClass}>
        <SecondaryText role="status">{t('eventShare.resolving')}</SecondaryText>
      </main>
    )
  }
  const roomId = event?.roomId ?? ''
  const address = isPathSegment(roomId) ? roomPaths.event(roomId, eventId) : roomPaths.publicEvents
  return <Navigate to={isFamily ? address : openingAs('family', address)} replace />
}
