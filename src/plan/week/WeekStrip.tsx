/*
 * Shows the seven days of the selected day's week, with arrows to the weeks beside it and a way
 * back to today. It keeps no date of its own: each press goes out through `onSelect`, and the week
 * is worked out again from the `selected` that comes back. The arrows stop at the bounds, and
 * focus is moved by hand when a press takes away the button that had it.
 */
import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '#ui/class-names.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { Card } from '#ui/lists/Card.tsx'
import { monthYearLabel } from '#ui/time/format.ts'
import { dateLocale, format } from '#ui/time/formatter.ts'
import type { AgendaDay } from '../api/records.ts'
import { dateOf, dayAfter, formatPlanDay, planWeekStart, weekDaysFrom } from './week-model.ts'

interface WeekStripProps {
  selected: string
  today: string
  /**
   * Undefined until the days are read; the strip then works without dots.
   */
  dots: readonly AgendaDay[] | undefined
  /** The first and the last week; until they are known there is no other. */
  bounds: { min: string; max: string } | undefined
  onSelect(day: string): void
}

export function WeekStrip({ selected, today, dots, bounds, onSelect }: WeekStripProps) {
  const { t, i18n } = useTranslation('plan', { keyPrefix: 'week' })
  const strip = useRef<HTMLFieldSetElement>(null)
  const start = planWeekStart(selected)
  // Without bounds both ends equal the shown week, so both arrows are disabled. The dates are
  // `YYYY-MM-DD` text, which sorts in calendar order and can be compared as it is.
  const { min = start, max = start } = bounds ?? {}

  /** `isLastPress`: the button goes, or goes dead, by this press, and the opened day takes its focus. */
  function goTo(day: string, isLastPress: boolean) {
    onSelect(day)
    // The place of the day in its own week: 2026-06-10 in the week from 2026-06-06 gives 4.
    const index = weekDaysFrom(planWeekStart(day)).indexOf(day)
    // Works before the new week is drawn, because the days are keyed by weekday and their buttons
    // are kept from one week to the next. The arrows lie outside the fieldset, so the index counts
    // day buttons alone.
    if (isLastPress) strip.current?.querySelectorAll('button')[index]?.focus()
  }
  // From 2026-06-06 these are 2026-05-30 and 2026-06-13, both first days of a week like the
  // bounds. With a last week of 2026-06-27, pressing next on 2026-06-20 is the last press.
  const [previous, next] = [dayAfter(start, -7), dayAfter(start, 7)]

  return (
    <Card className="px-2 pb-2 pt-1">
      <div className="flex items-center ps-2">
        <p className="flex-1 font-bold leading-tight text-heading">
          {monthYearLabel(dateOf(start, 3), i18n.language)}
        </p>
        {selected !== today && (
          <AppButton variant="text" size="sm" onClick={() => goTo(today, true)}>
            {t('today')}
          </AppButton>
        )}
        <IconButton
          aria-label={t('prev')}
          disabled={start <= min}
          onClick={() => goTo(previous, previous <= min)}
        >
          <ChevronLeft aria-hidden="true" size={22} className="rtl:-scale-x-100" />
        </IconButton>
        <IconButton
          aria-label={t('next')}
          disabled={start >= max}
          onClick={() => goTo(next, next >= max)}
        >
          <ChevronRight aria-hidden="true" size={22} className="rtl:-scale-x-100" />
        </IconButton>
      </div>
      <fieldset ref={strip} aria-label={t('stripLabel')} className="grid grid-cols-7 gap-0.5">
        {weekDaysFrom(start).map((day) => (
          <Day
            key={dateOf(day).getDay()}
            date={dateOf(day)}
            isSelected={day === selected}
            isToday={day === today}
            dot={dots?.find((listed) => listed.day === day)}
            onClick={() => onSelect(day)}
          />
        ))}
      </fieldset>
    </Card>
  )
}

interface DayProps {
  date: Date
  isSelected: boolean
  isToday: boolean
  /**
   * Not drawn on the selected day, even when there is one.
   */
  dot: AgendaDay | undefined
  onClick(): void
}

function Day({ date, isSelected, isToday, dot, onClick }: DayProps) {
  const { language } = useTranslation().i18n
  const locale = dateLocale(language)
  // The label carries the full date, since the visible text is just a narrow weekday and a number.
  // Being selected and being today are told apart by `aria-pressed` and `aria-current`.
  return (
    <button
      type="button"
      aria-label={formatPlanDay(date, language)}
      aria-pressed={isSelected}
      aria-current={isToday ? 'date' : undefined}
      onClick={onClick}
      className={mergeClassNames(
        'grid grid-rows-[auto_auto_0.5rem] place-items-center gap-1 rounded-field border-[1.5px] pb-1 pt-1.5 transition-colors duration-fast',
        isSelected
          ? 'border-sage-text bg-sage-tint font-bold text-sage-text'
          : 'border-transparent hover:bg-cream-warm',
      )}
    >
      <span className={`text-caption leading-tight ${isSelected ? '' : 'text-text-muted'}`}>
        {format(date, locale, { weekday: 'narrow' })}
      </span>
      <span
        className={mergeClassNames(
          'grid size-8 place-items-center rounded-pill text-[length:min(var(--qu-type-body),max(16px,5vw))] font-semibold leading-none',
          isToday && 'border-[1.5px] border-honey bg-honey-tint text-honey-deep',
          isToday && isSelected && 'bg-honey text-brand',
        )}
      >
        {format(date, locale, { day: 'numeric' })}
      </span>
      {dot && !isSelected && (
        <span
          data-testid="plan-day-dot"
          data-needs-action={dot.needsAction}
          className={`rounded-pill ${dot.needsAction ? 'size-2 bg-honey' : 'size-[5px] bg-input-border'}`}
        />
      )}
    </button>
  )
}
