import { useQuery } from '@tanstack/react-query'
import { CalendarX, Share2 } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { useNavigate, useParams, useSearchParams } from 'react-router'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { statusBarRoom } from '#ui/screen/status-bar-room.ts'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { useNow } from '#ui/time/use-now.ts'
import type { EventFacts } from '../api/event-records.ts'
import { eventsApi } from '../api/events-api.ts'
import { EVENTS_QUERY_KEYS, ROOMS_QUERY_KEYS } from '../api/keys.ts'
import { isRefusal } from '../api/requests.ts'
import { roomsApi } from '../api/rooms-api.ts'
import { PaymentReturnSheet } from '../payment/PaymentReturnSheet.tsx'
import { usePaymentReturn } from '../payment/payment-return.ts'
import { useEventRegistration } from '../payment/use-event-registration.ts'
import { eventShareDisplayUrl, eventShareUrl, roomPaths } from '../rules/addresses.ts'
import { eventStatusChip } from '../rules/events.ts'
import { ShareLinkSheet } from '../share/ShareLinkSheet.tsx'
import { EventFooter } from './EventFooter.tsx'
import { EventSummary } from './EventSummary.tsx'
import { isOver, mergeEventViews } from './event-view.ts'
import { PastComments } from './PastComments.tsx'
import { RecordingPlayer } from './RecordingPlayer.tsx'
import { RegistrationCard } from './RegistrationCard.tsx'
import { ReminderRow } from './ReminderRow.tsx'
import '../texts.ts'

const POLL_MS = 15_000

const FOLLOWING_THE_START = {
  retry: false,
  // Whoever comes back from the stage may just have seen the event begin or end.
  refetchOnMount: 'always',
  refetchInterval: ({ state }: { state: { data?: EventFacts } }) =>
    state.data?.status === 'scheduled' && POLL_MS,
} as const

export function RoomEventDetailsPage() {
  const { roomId = '', eventId = '' } = useParams()
  // The router keeps one page for all events, but an order or an open player belongs to one.
  return <EventDetails key={roomPaths.event(roomId, eventId)} roomId={roomId} eventId={eventId} />
}

function EventDetails({ roomId, eventId }: { roomId: string; eventId: string }) {
  const { t } = useTranslation('rooms')
  const { t: common } = useTranslation()
  const navigate = useNavigate()
  const [query] = useSearchParams()
  const [isPlayerOpen, setPlayerOpen] = useState(query.get('recording') === '1')
  const [isSharing, setSharing] = useState(false)

  const ofRoom = useQuery({
    queryKey: ROOMS_QUERY_KEYS.event(roomId, eventId),
    queryFn: () => roomsApi.event(roomId, eventId),
    ...FOLLOWING_THE_START,
  })
  const open = useQuery({
    queryKey: EVENTS_QUERY_KEYS.one(eventId),
    queryFn: () => eventsApi.get(eventId),
    ...FOLLOWING_THE_START,
  })
  const { data: room } = useQuery({
    queryKey: ROOMS_QUERY_KEYS.preview(roomId),
    queryFn: () => roomsApi.preview(roomId),
    retry: false,
  })
  const event = mergeEventViews(ofRoom.data, open.data)
  const now = useNow(POLL_MS, event !== undefined && !isOver(event))

  const registration = useEventRegistration(eventId, roomId, () => payment.settle())
  const payment = usePaymentReturn({
    isRead: open.isFetched,
    hasPrice: open.data && open.data.access === 'paid',
    complete: registration.completeAfterPayment,
  })
  const busy = registration.busy || payment.completing

  const recording = event?.recording?.status
  // What is cached may be older than the link that promised a recording.
  if (isPlayerOpen && recording && recording !== 'ready' && !open.isFetching) setPlayerOpen(false)

  const toRoom = () => void navigate(roomPaths.room(roomId))

  const isReading = !event && (ofRoom.isLoading || open.isLoading)
  function absence() {
    if (isReading) {
      return <Skeleton variant="card" aria-label={common('states.loading')} />
    }
    if (!isRefusal(ofRoom.error) || !isRefusal(open.error)) {
      return (
        <LoadFailedPanel onRetry={() => void Promise.all([ofRoom.refetch(), open.refetch()])} />
      )
    }
    return (
      <EmptyState
        className="flex-1 justify-center"
        icon={<CalendarX />}
        title={t('eventDetails.notFound')}
        action={<AppButton onClick={toRoom}>{t('eventDetails.backAria')}</AppButton>}
      />
    )
  }

  const state = event && eventStatusChip(event, now)
  return (
    <main
      className={`mx-auto flex w-full max-w-[40rem] flex-col [&>header_h1]:text-lead ${statusBarRoom('/rooms')}`}
    >
      <ScreenHeader
        title={<bdi aria-busy={isReading}>{event?.title ?? t('room.events')}</bdi>}
        backLabel={t('eventDetails.backAria')}
        onBack={toRoom}
        trailing={
          event?.scope === 'public' && (
            <IconButton aria-label={t('eventShare.aria')} onClick={() => setSharing(true)}>
              <Share2 aria-hidden="true" size={22} />
            </IconButton>
          )
        }
      />
      <div className="flex flex-1 flex-col gap-3 px-gutter pb-6 pt-2">
        {event ? <EventSummary {...{ event, roomId, room, now }} /> : absence()}
        {event?.scope === 'public' && (
          <RegistrationCard event={event} busy={busy} onUnregister={registration.unregister} />
        )}
        {event && isPlayerOpen && recording === 'ready' && (
          <RecordingPlayer event={event} onHide={() => setPlayerOpen(false)} />
        )}
        {(state === 'upcoming' || state === 'soon') && (
          <ReminderRow roomId={roomId} eventId={eventId} isSet={event?.reminderSet === true} />
        )}
        {state === 'cancelled' && (
          <Notice tone="warning" icon={<CalendarX size={20} />}>
            <p className="font-bold">{t('eventDetails.cancelledTitle')}</p>
            <p>{t('eventDetails.cancelledBody')}</p>
          </Notice>
        )}
        {state === 'ended' && <PastComments roomId={roomId} eventId={eventId} />}
      </div>
      {event && (
        <EventFooter
          {...{ event, roomId, now, busy }}
          myRole={room?.myRole}
          toldPrice={registration.toldPrice}
          onRegister={registration.register}
          onWatch={() => setPlayerOpen(true)}
        />
      )}
      {isSharing && (
        <ShareLinkSheet
          texts="eventShare"
          url={eventShareUrl(eventId)}
          displayUrl={eventShareDisplayUrl(eventId)}
          onClose={() => setSharing(false)}
        />
      )}
      <PaymentReturnSheet payment={payment} />
    </main>
  )
}
