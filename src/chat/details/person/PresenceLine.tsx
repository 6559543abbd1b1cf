/*
 * Draws one line about a person's presence: a dot with "online", or a phrase for when they were
 * last seen. The phrase depends on how far back that moment lies, as `dayBucket` sorts it.
 */
import type { TFunction } from 'i18next'
import { useTranslation } from 'react-i18next'
import type { Presence } from '#realtime/presence/presence.ts'
import { dayBucket, formatDayMonth, formatTime, formatWeekday } from '#ui/time/format.ts'

/** Whether the person is there, or when they last were; nothing while that is unknown. */
export function PresenceLine({ online, lastSeenAt }: Presence) {
  const { t, i18n } = useTranslation('details')
  // Being offline without a known time gives nothing either. Past this line, whoever is not online
  // has a `lastSeenAt`, so the fallback further down only satisfies the type.
  if (online === null || (!online && !lastSeenAt)) return null
  return (
    <p className="mt-1 flex items-center gap-1.5 text-small text-text-muted">
      {online && <span aria-hidden="true" className="size-2 rounded-pill bg-success" />}
      {online ? t('online') : lastSeenText(lastSeenAt ?? '', t, i18n.language)}
    </p>
  )
}

function lastSeenText(instant: string, t: TFunction<'details'>, language: string): string {
  switch (dayBucket(instant)) {
    case 'today':
      return t('lastSeenToday', { time: formatTime(instant, language) })
    case 'yesterday':
      return t('lastSeenYesterday', { time: formatTime(instant, language) })
    case 'weekday':
      return t('lastSeenWeekday', { weekday: formatWeekday(instant, language) })
    // Whatever is in none of the three buckets above gets a day and month, without a time.
    default:
      return t('lastSeenDate', { date: formatDayMonth(instant, language) })
  }
}
