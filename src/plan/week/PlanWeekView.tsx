/*
 * Lays out the plan screen of one centre: a header with the centre's chip, whatever the caller
 * puts above, and the week itself. `Week` holds the chosen day and the opened step, reads that
 * day's week through `usePlanWeek`, and gives the results to the strip, the day's lists and the
 * dialogs. Choices flow back up through state setters, so the strip and the lists hold no
 * selection of their own.
 */
import { CalendarDays } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { NameFace } from '#ui/avatar/NameFace.tsx'
import { Chip } from '#ui/controls/Chip.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { ScreenHeader } from '#ui/screen/ScreenHeader.tsx'
import { EmptyState } from '#ui/status/EmptyState.tsx'
import { Notice } from '#ui/status/Notice.tsx'
import { RetryNotice } from '#ui/status/ReadFailed.tsx'
import { Skeleton } from '#ui/status/Skeleton.tsx'
import { SectionTitle } from '#ui/text/StyledText.tsx'
import { useToday } from '#ui/time/use-today.ts'
import type { AgendaStep } from '../api/records.ts'
import { CentreSheet, SessionStepDialog, TaskStepDialog } from '../lazy-sheets.ts'
import { FinePrint } from '../Parts.tsx'
import type { ClinicRecord } from '../planner/clinic-records.ts'
import { AgendaSection } from './AgendaSection.tsx'
import { usePlanWeek } from './use-plan-week.ts'
import { WeekStrip } from './WeekStrip.tsx'
import {
  dateOf,
  dotsOf,
  formatPlanDay,
  horizonBounds,
  planWeekStart,
  stepsOn,
} from './week-model.ts'

interface PlanWeekViewProps {
  record: ClinicRecord
  /** What stands above the week is still to come, and would push it down. */
  isAwaited: boolean
  /** Stand above the week. */
  children: ReactNode
}

export function PlanWeekView({ record, isAwaited, children }: PlanWeekViewProps) {
  const { t } = useTranslation('plan')
  // Kept outside `Week`, which is mounted anew when the record's key changes.
  const [isCentreOpen, setCentreOpen] = useState(false)
  const { clinicName, live } = record
  const centreChip = (
    <Chip
      aria-label={t('center.chipAria')}
      aria-haspopup="dialog"
      title={clinicName}
      className="me-1 min-h-9 max-w-28 flex-none pe-2.5 ps-1 text-caption text-heading small:max-w-64"
      onClick={() => setCentreOpen(true)}
    >
      <NameFace
        name={clinicName.trim()}
        letters={1}
        size={26}
        className="text-[length:calc(var(--size)*0.5)]"
      />
      <bdi className="truncate leading-body">{clinicName}</bdi>
    </Chip>
  )
  return (
    <>
      <ScreenHeader title={t('title')} trailing={centreChip} />
      <div className="flex flex-1 flex-col gap-3 px-gutter pt-3">
        {children}
        {!live && <Notice data-testid="plan-ended-banner">{t('records.endedBanner')}</Notice>}
        {/* Only this begins anew with another record: the chip that chose it keeps the focus. */}
        <Week key={record.key} record={record} isAwaited={isAwaited} />
        <FinePrint className="mt-auto px-2 pt-4 text-start">
          {t(live ? 'week.foot' : 'week.footEnded', { center: isolated(clinicName) })}
        </FinePrint>
      </div>
      {isCentreOpen && <CentreSheet record={record} onClose={() => setCentreOpen(false)} />}
    </>
  )
}

function Week({ record, isAwaited }: Omit<PlanWeekViewProps, 'children'>) {
  const { t, i18n } = useTranslation('plan')
  const today = useToday()
  /** Null for today, which moves on. */
  const [chosen, setChosen] = useState<string | null>(null)
  // With nothing chosen, the view moves from 2026-06-10 to 2026-06-11 as the day turns; a chosen
  // day stays put.
  const day = chosen ?? today
  // Holds the step as it was when pressed. Its fresh version is looked up by id further down, so
  // an open dialog follows each new read.
  const [opened, setOpened] = useState<AgendaStep | null>(null)
  // Asked by the week's first day: 2026-06-10 and 2026-06-12 both give 2026-06-06, so moving
  // within a week keeps the same query keys.
  const { horizon, days, steps, hasFailed, refresh } = usePlanWeek(
    record,
    planWeekStart(day),
    today,
  )
  const { clinicName: centerName, live } = record
  // Taken once for each render, so that the dots and the list judge by the same moment.
  // `usePlanWeek` forces a render when a session opens or ends, even if the data stays the same.
  const now = Date.now()

  function dayBody() {
    // Steps already read outrank a failure: the placeholder and the retry notice are for a week of
    // which nothing is known yet.
    if (!steps && !hasFailed) return <Skeleton variant="row" lines={2} aria-label={t('loading')} />
    if (!steps) {
      return <RetryNotice onRetry={refresh}>{t('error.week')}</RetryNotice>
    }
    const items = stepsOn(day, steps, now)
    if (items.length === 0) return <EmptyDayNote />
    // Sessions come before tasks, whatever their order in `items`. A type with no steps that day
    // draws nothing.
    return (['session', 'home_task'] as const).map((type) => (
      <AgendaSection
        key={type}
        type={type}
        items={items.filter((item) => item.type === type)}
        centerName={centerName}
        onOpen={setOpened}
      />
    ))
  }

  // Stands below every hook, as React needs the same hooks on each render. The week is therefore
  // already being read while the placeholder is shown.
  if (isAwaited) return <Skeleton variant="row" lines={3} aria-label={t('loading')} />
  // A step that has left the week stays as it was when it was opened.
  const item = opened && (steps?.find(({ id }) => id === opened.id) ?? opened)
  // Shared by both dialogs. Closing clears `opened`, without which `item` would stay set and the
  // dialog with it.
  const dialog = { centerName, live, onClose: () => setOpened(null) }
  return (
    <>
      <WeekStrip
        selected={day}
        today={today}
        dots={days && dotsOf(days, steps ?? [], now)}
        bounds={horizon && horizonBounds(horizon, today)}
        onSelect={(selected) => setChosen(selected === today ? null : selected)}
      />
      <SectionTitle aria-live="polite" className="mt-3 px-2">
        {day === today && `${t('week.today')} · `}
        {formatPlanDay(dateOf(day), i18n.language)}
      </SectionTitle>
      <div className="-mt-1 flex flex-col gap-5">{dayBody()}</div>
      {item?.type === 'session' && (
        <SessionStepDialog {...dialog} item={item} isOld={hasFailed} onRefresh={refresh} />
      )}
      {item?.type === 'home_task' && <TaskStepDialog {...dialog} item={item} />}
    </>
  )
}

function EmptyDayNote() {
  const { t } = useTranslation('plan', { keyPrefix: 'week' })
  return (
    <Card padded={false}>
      <EmptyState icon={<CalendarDays />} title={t('emptyTitle')} body={t('emptySub')} />
    </Card>
  )
}
