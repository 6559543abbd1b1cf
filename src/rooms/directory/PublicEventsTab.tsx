import { useInfiniteQuery } from '@tanstack/react-query'
import { CalendarClock } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { Section } from '#ui/lists/Section.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { LoadFailedPanel } from '#ui/status/LoadFailedPanel.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { eventsApi } from '../api/events-api.ts'
import { EVENTS_QUERY_KEYS } from '../api/keys.ts'
import { MorePages } from '../manage/Loaded.tsx'
import { groupEventsBySection } from '../rules/events.ts'
import { EventCard } from './EventCard.tsx'

const FRESH_MS = 15_000
const POLL_MS = 30_000

const SECTIONS = [
  ['live', 'secLive'],
  ['upcoming', 'secUpcoming'],
  ['past', 'secPast'],
] as const

export function PublicEventsTab({ lang }: { lang: string }) {
  const { t } = useTranslation('rooms', { keyPrefix: 'eventsTab' })
  const { t: common } = useTranslation()
  const read = useInfiniteQuery({
    queryKey: EVENTS_QUERY_KEYS.public,
    queryFn: ({ pageParam }) => eventsApi.list({ cursor: pageParam }),
    initialPageParam: undefined as string | undefined,
    getNextPageParam: (page) => page.nextCursor,
    staleTime: FRESH_MS,
    refetchInterval: POLL_MS,
  })

  if (read.isLoading) return <Skeleton variant="card" aria-label={common('states.loading')} />
  if (!read.data) {
    return (
      <LoadFailedPanel
        role="alert"
        description={t('loadError')}
        onRetry={() => void read.refetch()}
      />
    )
  }

  // An event that is added between two reads pushes another onto the next page as well.
  const listed = read.data.pages.flatMap(({ events }) => events)
  const events = [...new Map(listed.map((event) => [event.eventId, event])).values()]
  if (events.length === 0) {
    return <EmptyState icon={<CalendarClock />} title={t('emptyTitle')} body={t('emptyHint')} />
  }

  const sections = groupEventsBySection(events)
  return (
    <>
      {SECTIONS.filter(([name]) => sections[name].length > 0).map(([name, title]) => (
        <Section key={name} title={t(title)}>
          {sections[name].map((event) => (
            <EventCard key={event.eventId} event={event} lang={lang} />
          ))}
        </Section>
      ))}
      <MorePages read={read}>{t('loadMore')}</MorePages>
    </>
  )
}
