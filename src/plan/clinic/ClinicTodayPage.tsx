/*
 * Shows the signed-in practitioner's bookings for the clinic's current day, with pull to refresh.
 * Clinic access comes first: only once it is ready are there a clinic, uid and time zone to read
 * bookings with, and until then the query is skipped. The render's single clock reading then
 * serves the query, the header date and each row's status, so they agree with one another. Rows of
 * bookings that are still scheduled or in progress lead on to the booking's own page.
 */
import { skipToken, useQuery, useQueryClient } from '@tanstack/react-query'
import { Building2, CalendarDays } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { useNavigate } from 'react-router'
import { queryKeys } from '#core/cache/query-keys.ts'
import { PRACTITIONER_MORE } from '#core/navigation/tabs.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { Badge } from '#ui/controls/Badge.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { PullToRefresh } from '#ui/screen/PullToRefresh.tsx'
import { useScreenHeader } from '#ui/screen/screen-header.ts'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { useNotNewest } from '#ui/status/NotNewest.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { formatLongDate } from '#ui/time/format.ts'
import { useToday } from '#ui/time/use-today.ts'
import { ownTime } from '../own-time.ts'
import { clinicApi } from './clinic-api.ts'
import { type ClinicBooking, isBookingOpenable, shownBookingStatus } from './records.ts'
import { useBookingWords } from './use-booking-words.ts'
import { CLINIC_TODAY_PATH, useClinicAccess } from './use-clinic-access.ts'
import './texts.ts'

/**
 * Indexed with the result of shownBookingStatus, so it needs the six execution statuses and also
 * 'overdue', which is worked out here and is not one of the server's values.
 */
const BOOKING_STATUS_TONES = {
  scheduled: 'sage',
  in_progress: 'info',
  completed: 'neutral',
  cancelled: 'muted',
  no_show: 'warning',
  incomplete: 'muted',
  overdue: 'warning',
} as const

/**
 * Encoding keeps the id within one path segment: an id "a/b" becomes "a%2Fb" and does not open a
 * deeper route.
 */
const clinicBookingPath = (id: string) => `${CLINIC_TODAY_PATH}/${encodeURIComponent(id)}`

export function ClinicTodayPage() {
  const { t, i18n } = useTranslation('clinic')
  const navigate = useNavigate()
  const cache = useQueryClient()
  const access = useClinicAccess()
  // Narrows access to the one state that carries clinic, uid and timezone. The hooks below must
  // run in every state, hence the optional chaining on it.
  const ready = access.status === 'ready' ? access : null
  const today = useToday(ready?.timezone)
  const now = Date.now()
  // The day is part of the key, so yesterday's list is not shown as today's after midnight. With
  // networkMode 'always' a read without a connection is tried and fails, which brings up the retry
  // screen; by default it would be paused and the skeleton would stay.
  const read = useQuery({
    queryKey: [...queryKeys.clinic.today(ready?.clinic.clinicId ?? ''), today],
    queryFn: ready
      ? () =>
          clinicApi.todaysBookings(ready.clinic.clinicId, ready.uid, ready.timezone, new Date(now))
      : skipToken,
    networkMode: 'always',
  })
  // A refetch error means that an earlier list is still held. body() goes on showing it, so this
  // is the only sign that it may be out of date.
  useNotNewest(read.isRefetchError)
  const clinicName = ready?.clinic.displayName
  const date = formatLongDate(now, i18n.language, ready?.timezone)
  useScreenHeader({
    title: t('today.title'),
    subtitle: <DotJoined parts={[clinicName && <bdi key="name">{clinicName}</bdi>, date]} />,
    onBack: () => void navigate(PRACTITIONER_MORE),
    backLabel: t('back'),
  })

  // The order of the checks matters: no access, then failure without data, then still loading,
  // then an empty day, then the list.
  function body() {
    if (access.status === 'hidden') {
      return (
        <EmptyState
          data-testid="clinic-gone"
          icon={<Building2 />}
          title={t('today.goneTitle')}
          body={t('today.goneBody')}
        />
      )
    }
    // Access comes before the bookings, so its own retry wins. Without any failure this is false,
    // and the next check falls through.
    const retry = access.status === 'failed' ? access.retry : read.isError && read.refetch
    // A list read earlier outranks a failed refetch, so the error screen appears only where there
    // is nothing to show.
    if (retry && !read.data) {
      return (
        <EmptyState
          role="alert"
          icon={<Building2 />}
          title={t('today.failedTitle')}
          body={t('today.failedBody')}
          action={<AppButton onClick={() => void retry()}>{t('retry')}</AppButton>}
        />
      )
    }
    if (!ready || !read.data) return <Skeleton variant="row" lines={4} />
    if (read.data.length === 0) {
      return (
        <EmptyState
          data-testid="clinic-empty"
          icon={<CalendarDays />}
          title={t('today.emptyTitle')}
          body={t('today.emptyBody')}
        />
      )
    }
    return (
      <ListGroup data-testid="clinic-today-list">
        {read.data.map((booking) => (
          <BookingRow key={booking.id} booking={booking} zone={ready.timezone} now={now} />
        ))}
      </ListGroup>
    )
  }

  return (
    <main className="flex flex-col">
      <PullToRefresh
        testId="clinic-today"
        className="mx-auto w-full max-w-[40rem] flex-1 px-gutter pb-10 pt-2"
        onRefresh={() => cache.invalidateQueries({ queryKey: queryKeys.clinic.all })}
      >
        {body()}
      </PullToRefresh>
    </main>
  )
}

/**
 * One booking as a row. The badge depends on the page's now, while opening depends on
 * executionStatus alone, so an overdue booking can still be opened.
 */
function BookingRow({ booking, zone, now }: { booking: ClinicBooking; zone: string; now: number }) {
  const { t, i18n } = useTranslation('clinic', { keyPrefix: 'today' })
  const navigate = useNavigate()
  const { patient, time } = useBookingWords(booking, zone)
  const { id, patientRegistered, serviceName, locationType } = booking
  const status = shownBookingStatus(booking, now)
  const own = ownTime(booking.startsAt, i18n.language, zone)
  // Only 'off_site' and 'online' are spelled out. 'in_clinic' and a null type give a falsy part,
  // as a missing service name does.
  const place = locationType && locationType !== 'in_clinic' && t(`location.${locationType}`)
  return (
    <ListRow
      wrap
      data-testid={`clinic-booking-${id}`}
      title={
        <>
          <bdi>{patient}</bdi>
          {!patientRegistered && (
            <small className="text-caption font-normal text-text-muted"> ({t('guest')})</small>
          )}
        </>
      }
      caption={
        <>
          <DotJoined parts={[time, serviceName && <bdi key="service">{serviceName}</bdi>, place]} />
          {own && <span className="block text-text">{t('ownTime', { when: own })}</span>}
        </>
      }
      trailing={<Badge tone={BOOKING_STATUS_TONES[status]}>{t(`status.${status}`)}</Badge>}
      onClick={isBookingOpenable(booking) ? () => void navigate(clinicBookingPath(id)) : undefined}
    />
  )
}
