/*
 * Draws one day's steps of a single type as a titled list, or nothing when there are none. Each
 * row picks its icon, tone and line of facts from the step's type and status, and a press hands
 * the whole step back through `onOpen`. The rows are memoised, so they depend on steps and
 * callbacks that keep their identity between renders.
 */
import { Building2, ListChecks, Video } from 'lucide-react'
import { memo, useId } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { DotJoined } from '#ui/text/DotJoined.tsx'
import { Eyebrow } from '#ui/text/StyledText.tsx'
import { formatTime } from '#ui/time/format.ts'
import { dateLocale, format } from '#ui/time/formatter.ts'
import type { AgendaStep } from '../api/records.ts'
import { ownTime } from '../own-time.ts'
import { OwnTime, planStatusTone, StepChips } from '../Parts.tsx'

interface AgendaProps {
  centerName: string
  /**
   * Pass a stable function, such as the state setter that the week view gives; a new one on each
   * render would draw every row again.
   */
  onOpen(item: AgendaStep): void
}

/** A day's sessions, or its tasks. */
export function AgendaSection({
  type,
  items,
  ...row
}: AgendaProps & { type: AgendaStep['type']; items: readonly AgendaStep[] }) {
  const { t } = useTranslation('plan')
  const titleId = useId()
  // Has to come after the hooks, which must run on every render. It lets the caller ask for both
  // types without checking which the day holds.
  if (items.length === 0) return null
  const kind = type === 'session' ? 'sessions' : 'tasks'
  return (
    <section aria-labelledby={titleId} data-testid={`plan-${kind}`}>
      <Eyebrow as="h3" id={titleId} className="mx-2 mb-2">
        {t(`week.${kind}Title`)}
      </Eyebrow>
      <ListGroup variant="list">
        {items.map((item) => (
          <AgendaItemRow key={item.id} item={item} {...row} />
        ))}
      </ListGroup>
    </section>
  )
}

/**
 * Steps with these statuses stay listed, but their title and time lose their emphasis.
 */
const CALLED_OFF: readonly AgendaStep['status'][] = ['cancelled', 'missed', 'no_longer_updating']

/** A sheet that opens over a long day draws none of its rows again. */
const AgendaItemRow = memo(function AgendaItemRow(props: AgendaProps & { item: AgendaStep }) {
  const { item, centerName, onOpen } = props
  const { t, i18n } = useTranslation('plan')
  const { type, status, schedule, meta, author } = item
  const isSession = type === 'session'
  const isOff = CALLED_OFF.includes(status)

  function facts() {
    if (isSession) {
      // Told in the schedule's own time zone, not the device's; `OwnTime` below is given the
      // device's side. A session without a schedule shows neither.
      const time = schedule && formatTime(schedule.startsAt, i18n.language, schedule.timezone)
      return [
        time && <span className={isOff ? '' : 'text-small font-bold text-text'}>{time}</span>,
        meta.practitioner && isolated(meta.practitioner),
        meta.mode && t(`mode.${meta.mode}`),
      ]
    }
    // Completion outranks the rest: neither the centre nor the author is named any more.
    if (status === 'completed') return [t('item.completed')]
    const from = t('item.fromCenter', { center: isolated(centerName) })
    // An overdue task without a schedule has no weekday to tell, so it falls back to the centre
    // and the author. With one that starts on 2026-06-10 in its own zone, the caption names
    // Wednesday.
    if (status !== 'overdue' || !schedule) return [from, author && isolated(author.name)]
    const locale = dateLocale(i18n.language)
    const weekday = format(schedule.startsAt, locale, { weekday: 'long' }, schedule.timezone)
    return [`${t('item.wasDue')} ${weekday}`, from]
  }

  // Any mode but `online`, a missing one included, gets the building.
  const sessionIcon = meta.mode === 'online' ? <Video /> : <Building2 />
  return (
    <ListRow
      wrap
      chevron={false}
      aria-haspopup="dialog"
      className={`py-3 ${planStatusTone[status] === 'honey' ? 'bg-honey-wash' : ''}`}
      icon={isSession ? sessionIcon : <ListChecks />}
      tileTone={isSession ? 'info' : 'success'}
      title={
        <bdi className={isOff ? 'font-normal text-text-muted' : 'font-semibold text-heading'}>
          {item.title}
        </bdi>
      }
      caption={
        <span data-testid="plan-item-sub" className="block text-caption">
          <DotJoined parts={facts()} />
          {isSession && schedule && (
            <OwnTime
              when={ownTime(schedule.startsAt, i18n.language, schedule.timezone)}
              className={isOff ? '' : 'text-text'}
            />
          )}
        </span>
      }
      trailing={<StepChips item={item} className="-mx-1 flex-col items-end" />}
      onClick={() => onOpen(item)}
    />
  )
})
