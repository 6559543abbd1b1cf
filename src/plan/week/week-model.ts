import { fromIsoDay, toIsoDay } from '#ui/time/calendar.ts'
import { dayIn } from '#ui/time/day-in.ts'
import { DAY_MS } from '#ui/time/format.ts'
import { dateLocale, format, type Instant } from '#ui/time/formatter.ts'
import {
  type AgendaDay,
  type AgendaStep,
  isTerminalSessionStatus,
  type PlanHorizon,
} from '../api/records.ts'
import { JOIN_WINDOW_MS } from '../session/join-rules.ts'

// A day is its text, "2026-03-21", in the device's calendar; a week is named by its Saturday.

const SESSION_FALLBACK_LENGTH_MS = 15 * 60_000
/** How much later the service is asked, so that it, too, is past the boundary. */
const MARGIN_MS = 250
/** Timers of several weeks overflow, and fire at once. */
const MAX_REFRESH_DELAY_MS = DAY_MS

/** The first instant of the day, or of one so many calendar days after it. */
export function dateOf(day: string, daysLater = 0): Date {
  const date = fromIsoDay(day) ?? new Date(Number.NaN)
  return new Date(date.getFullYear(), date.getMonth(), date.getDate() + daysLater)
}

export const dayAfter = (day: string, days: number) => toIsoDay(dateOf(day, days))

export const planWeekStart = (day: string) => dayAfter(day, -((dateOf(day).getDay() + 1) % 7))

export const weekDaysFrom = (start: string) =>
  Array.from({ length: 7 }, (_, index) => dayAfter(start, index))

/** A day more at both ends: a step that was planned in another zone must reach its day. */
export const agendaRange = (start: string) =>
  [dateOf(start, -1).toISOString(), dateOf(start, 8).toISOString()] as const

/** The first and the last week that can be opened. The present one always can. */
export function horizonBounds({ earliest, latest }: PlanHorizon, today: string) {
  const weekOf = (day: string | null, isBeyond: (day: string) => boolean) =>
    planWeekStart(day && fromIsoDay(day) && isBeyond(day) ? day : today)
  return { min: weekOf(earliest, (day) => day < today), max: weekOf(latest, (day) => day > today) }
}

/** From when a session can be joined, and until when. */
function spanOf({ startsAt, endsAt }: NonNullable<AgendaStep['schedule']>) {
  const start = Date.parse(startsAt)
  const end = endsAt ? Date.parse(endsAt) : start + SESSION_FALLBACK_LENGTH_MS
  return [start - JOIN_WINDOW_MS, end] as const
}

const centreDayOf = ({ schedule }: AgendaStep) =>
  schedule && dayIn(schedule.startsAt, schedule.timezone)

/**
 * A step belongs to the day that it is at the centre, wherever the family is. Only an online session that
 * begins today by the family's own clock, or is on, stands under today: nobody joins it on another day.
 */
function dayOf(step: AgendaStep, now: number): string | null {
  const { meta, schedule } = step
  if (meta.mode !== 'online' || !schedule) return centreDayOf(step)
  const today = dayIn(now)
  const [opensAt, endsAt] = spanOf(schedule)
  const isForToday = dayIn(schedule.startsAt) === today || (opensAt <= now && now < endsAt)
  return isForToday ? today : centreDayOf(step)
}

export const stepsOn = (day: string, steps: readonly AgendaStep[], now: number) =>
  steps.filter((step) => dayOf(step, now) === day)

const isWaiting = ({ status, joinAvailable }: AgendaStep) =>
  joinAvailable || status === 'due_today' || status === 'overdue'

/** The days that the service lists; anew those between which a session has moved to stand under today. */
export function dotsOf(
  days: readonly AgendaDay[],
  steps: readonly AgendaStep[],
  now: number,
): readonly AgendaDay[] {
  const changed = steps.flatMap((step) => {
    const [shown, atCentre] = [dayOf(step, now), centreDayOf(step)]
    return shown && atCentre && shown !== atCentre ? [shown, atCentre] : []
  })
  const anew = [...new Set(changed)].flatMap((day) => {
    const items = stepsOn(day, steps, now)
    return items.length > 0
      ? [{ day, count: items.length, needsAction: items.some(isWaiting) }]
      : []
  })
  return [...days.filter(({ day }) => !changed.includes(day)), ...anew]
}

/** When a session next opens or ends. */
function nextPlanBoundary(steps: readonly AgendaStep[], now: number): number | null {
  const ahead = steps
    .flatMap(({ type, status, schedule }) => {
      const isSettled = status === 'no_longer_updating' || isTerminalSessionStatus(status)
      if (type !== 'session' || !schedule || isSettled) return []
      return spanOf(schedule)
    })
    .filter((boundary) => boundary > now)
  return ahead.length > 0 ? Math.min(...ahead) : null
}

/** How long until these steps are to be read again; null if time alone changes none of them. */
export function refreshDelay(steps: readonly AgendaStep[], now: number): number | null {
  const boundary = nextPlanBoundary(steps, now)
  return boundary === null ? null : Math.min(boundary - now + MARGIN_MS, MAX_REFRESH_DELAY_MS)
}

/** "Saturday, March 21" */
export const formatPlanDay = (instant: Instant, language: string, zone?: string) =>
  format(instant, dateLocale(language), { weekday: 'long', day: 'numeric', month: 'long' }, zone)
