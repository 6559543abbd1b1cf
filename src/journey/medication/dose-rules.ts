import type { Dose, NewSchedule } from '#account/child/records.ts'
import { normalizeDigits } from '#lib/digits.ts'
import { timeParts } from '#ui/time/clock-options.ts'

export const DOSE_FREQUENCIES = ['once', 'twice', 'three', 'needed'] as const
export const DOSE_DURATIONS = ['ongoing', 'until', 'needed'] as const

export type DoseFrequency = (typeof DOSE_FREQUENCIES)[number]
export type DoseDuration = (typeof DOSE_DURATIONS)[number]
export type DayPart = 'morning' | 'noon' | 'evening' | 'night'

export interface DoseForm {
  amountPerDose: string
  frequency: DoseFrequency
  /** One for each row of the form; a row may be empty. */
  times: string[]
  /** Asked only when a medicine is added. */
  duration?: DoseDuration
}

const DEFAULT_TIMES: Record<DoseFrequency, readonly string[]> = {
  once: ['08:00'],
  twice: ['08:00', '20:00'],
  three: ['08:00', '14:00', '20:00'],
  needed: [],
}

export const defaultTimesFor = (frequency: DoseFrequency) => [...DEFAULT_TIMES[frequency]]

export const timesPerDay = (frequency: DoseFrequency) => DEFAULT_TIMES[frequency].length || null

function frequencyForCount(count: number): DoseFrequency {
  if (count <= 0) return 'needed'
  if (count === 1) return 'once'
  return count === 2 ? 'twice' : 'three'
}

export const isClockTime = (text: string) => /^([01]\d|2[0-3]):[0-5]\d$/.test(text)

export function dayPartOf(time: string): DayPart | null {
  const { hour } = timeParts(time)
  if (!hour) return null
  if (hour < '04' || hour > '18') return 'night'
  if (hour < '12') return 'morning'
  return hour < '16' ? 'noon' : 'evening'
}

export const filledTimes = ({ times }: DoseForm) => times.map((time) => time.trim()).filter(Boolean)

function timesCountMismatch(form: DoseForm): boolean {
  const expected = timesPerDay(form.frequency)
  const { length } = filledTimes(form)
  return expected !== null && length > 0 && length !== expected
}

/** A time that stands twice makes no schedule either, and the dose would be lost without a word. */
export function needsOtherTimes(form: DoseForm): boolean {
  const times = filledTimes(form)
  return timesCountMismatch(form) || new Set(times).size < times.length
}

export const isAsNeeded = ({ frequency, duration }: DoseForm) =>
  frequency === 'needed' || duration === 'needed'

const hasAmount = (form: DoseForm) => form.amountPerDose.trim() !== ''
const hasTime = (form: DoseForm) => filledTimes(form).some(isClockTime)

export const needsAmountForReminder = (form: DoseForm) =>
  form.frequency !== 'needed' && !hasAmount(form) && hasTime(form)

export const needsTimesForReminder = (form: DoseForm) =>
  form.frequency !== 'needed' && hasAmount(form) && !hasTime(form)

export function buildSchedule(form: DoseForm, timezone: string): NewSchedule | null {
  const times = filledTimes(form)
  if (!hasAmount(form) || isAsNeeded(form)) return null
  if (times.length === 0 || !times.every(isClockTime) || needsOtherTimes(form)) return null
  return { amountPerDose: form.amountPerDose.trim(), frequency: form.frequency, times, timezone }
}

export function scheduleFormFrom(schedule: Dose | null): DoseForm {
  if (!schedule) return { amountPerDose: '', frequency: 'twice', times: defaultTimesFor('twice') }
  const times = schedule.times.filter((time) => isClockTime(time.trim()))
  const known = DOSE_FREQUENCIES.find((frequency) => frequency === schedule.frequency)
  const frequency = known ?? frequencyForCount(times.length)
  return { amountPerDose: schedule.amountPerDose, frequency, times }
}

export const isSameDose = (one: Dose | null, other: Dose) =>
  one?.amountPerDose === other.amountPerDose &&
  one.frequency === other.frequency &&
  one.times.join() === other.times.join()

const FALLBACK_ZONE = 'Asia/Tehran'

/** A device that says "UTC" has not been told where it is: its reminders would come hours off. */
export function scheduleTimeZone(): string {
  try {
    const { timeZone } = Intl.DateTimeFormat().resolvedOptions()
    return timeZone.includes('/') ? timeZone : FALLBACK_ZONE
  } catch {
    return FALLBACK_ZONE
  }
}

function normaliseDoseText(text: string | null | undefined): string {
  return normalizeDigits(text ?? '')
    .replace(/\u066b/g, '.')
    .replace(/[\u066c\u200b-\u200f\u061c]/g, '')
    .replace(/\s+/g, ' ')
    .trim()
    .toLowerCase()
}

/** An amount that only repeats the strength is not shown beside it. */
export function sameDoseText(strength?: string | null, amount?: string | null): boolean {
  const normalised = normaliseDoseText(strength)
  return normalised !== '' && normalised === normaliseDoseText(amount)
}

export const medicationLabel = ({ name, strength }: { name: string; strength?: string | null }) =>
  strength ? `${name} ${strength}` : name
