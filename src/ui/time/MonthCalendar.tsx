import { ChevronLeft, ChevronRight } from 'lucide-react'
import { useTranslation } from 'react-i18next'
import {
  dayOfMonthFor,
  type MonthGrid,
  stepMonthGrid,
  toIsoDay,
  weekdayHeaders,
} from './calendar.ts'
import { localizeDigits, monthYearLabel } from './format.ts'
import { useToday } from './use-today.ts'

const SATURDAY = 6
const MONDAY = 1

interface MonthCalendarProps {
  grid: MonthGrid
  /** Asks for another month, by its first day. */
  onStep: (first: Date) => void
  value: string
  minDate?: string
  onChoose: (isoDay: string) => void
}

/** One month of the calendar that the person reads. */
export function MonthCalendar({ grid, onStep, value, minDate, onChoose }: MonthCalendarProps) {
  const { t, i18n } = useTranslation()
  const { language } = i18n
  const weekStart = language === 'fa' ? SATURDAY : MONDAY
  const daysBefore = (grid.first.getDay() - weekStart + 7) % 7
  const today = useToday()
  const step = (direction: 1 | -1) => () => onStep(stepMonthGrid(grid, direction, language).first)
  const stepLook =
    'grid size-tap place-items-center rounded-pill transition-colors duration-fast hover:bg-cream-warm'

  return (
    <div
      data-testid="calendar-grid"
      className="rounded-card border border-hairline bg-card p-2 text-text"
    >
      <div className="flex items-center justify-between font-bold text-heading">
        <button
          type="button"
          aria-label={t('datePicker.prevMonth')}
          onClick={step(-1)}
          className={stepLook}
        >
          <ChevronLeft aria-hidden="true" size={22} className="rtl:-scale-x-100" />
        </button>
        <span data-testid="calendar-month" aria-live="polite">
          {monthYearLabel(grid.first, language)}
        </span>
        <button
          type="button"
          aria-label={t('datePicker.nextMonth')}
          onClick={step(1)}
          className={stepLook}
        >
          <ChevronRight aria-hidden="true" size={22} className="rtl:-scale-x-100" />
        </button>
      </div>
      <div
        aria-hidden="true"
        className="grid grid-cols-7 items-end text-center text-[length:min(var(--qu-type-micro),3.4vw)] leading-tight text-text-muted"
      >
        {weekdayHeaders(weekStart, language).map((name) => (
          <span key={name} className="px-0.5 py-1">
            {/* On a phone the long Persian names take two lines, or they would run together. */}
            {name.replace(/(?=شنبه$)/, '\u200b')}
          </span>
        ))}
      </div>
      <div className="grid grid-cols-7">
        {daysBefore > 0 && <span aria-hidden="true" style={{ gridColumn: `span ${daysBefore}` }} />}
        {grid.days.map((date) => {
          const day = toIsoDay(date)
          const isChosen = day === value
          const isToday = day === today
          return (
            <button
              key={day}
              type="button"
              aria-pressed={isChosen}
              aria-current={isToday ? 'date' : undefined}
              disabled={minDate !== undefined && minDate !== '' && day < minDate}
              onClick={() => onChoose(day)}
              className={`min-h-tap rounded-field leading-none disabled:pointer-events-none disabled:text-text-faint disabled:opacity-50 ${dayLook(isChosen, isToday)}`}
            >
              {localizeDigits(dayOfMonthFor(date, language), language)}
            </button>
          )
        })}
      </div>
    </div>
  )
}

function dayLook(isChosen: boolean, isToday: boolean): string {
  if (isChosen) {
    return 'bg-sage-tint font-bold text-sage-text shadow-[inset_0_0_0_1.5px_var(--qu-sage-text)]'
  }
  return isToday ? 'shadow-[inset_0_0_0_1.5px_var(--qu-honey)] hover:bg-page' : 'hover:bg-page'
}
