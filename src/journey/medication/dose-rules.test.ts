import { afterEach, expect, it, vi } from 'vitest'
import { roundMinuteToStep } from '#ui/time/clock-options.ts'
import {
  buildSchedule,
  type DoseForm,
  dayPartOf,
  needsAmountForReminder,
  needsOtherTimes,
  needsTimesForReminder,
  sameDoseText,
  scheduleFormFrom,
  scheduleTimeZone,
} from './dose-rules.ts'

const form = (changes: Partial<DoseForm>): DoseForm => ({
  amountPerDose: ' half ',
  frequency: 'twice',
  times: ['20:00', '08:00'],
  ...changes,
})

afterEach(() => vi.restoreAllMocks())

it('builds a schedule of the filled rows, in their order', () => {
  expect(buildSchedule(form({ times: [' 20:00', '', '08:00'] }), 'Europe/Berlin')).toEqual({
    amountPerDose: 'half',
    frequency: 'twice',
    times: ['20:00', '08:00'],
    timezone: 'Europe/Berlin',
  })
})

it.each<[Partial<DoseForm>, string[]]>([
  [{ amountPerDose: ' ' }, ['amount']],
  [{ times: ['', ' '] }, ['times']],
  [{ times: ['08:00', ''] }, ['other times']],
  [{ times: ['08:00', '08:00'] }, ['other times']],
  [{ times: ['08:00', '24:00'] }, []],
  [{ times: ['8:00', '20:60'] }, ['times']],
  [{ frequency: 'needed', times: [] }, []],
  [{ duration: 'needed' }, []],
])('builds none of %j, and asks for %j', (changes, asked) => {
  const filled = form(changes)
  expect(buildSchedule(filled, 'Asia/Tehran')).toBeNull()
  const hints = [
    needsAmountForReminder(filled) && 'amount',
    needsTimesForReminder(filled) && 'times',
    needsOtherTimes(filled) && 'other times',
  ]
  expect(hints.filter(Boolean)).toEqual(asked)
})

it.each([
  ['twice', ['08:07', '7:30'], 'twice', ['08:07']],
  ['daily', ['21:58'], 'once', ['21:58']],
  ['6h', ['00:00', '06:00', '12:00', '18:00'], 'three', ['00:00', '06:00', '12:00', '18:00']],
  ['', [], 'needed', []],
])('opens a stored "%s" at %j as "%s"', (stored, storedTimes, frequency, times) => {
  expect(scheduleFormFrom({ amountPerDose: '1', frequency: stored, times: storedTimes })).toEqual({
    amountPerDose: '1',
    frequency,
    times,
  })
})

it('names the part of the day, and rounds a minute to one that can be chosen', () => {
  const times = ['03:59', '04:00', '11:59', '12:00', '15:59', '16:00', '18:59', '19:00', '7:30']
  expect(times.map(dayPartOf).join()).toBe('night,morning,morning,noon,noon,evening,evening,night,')
  expect(['02', '07', '58', 'x', ''].map(roundMinuteToStep)).toEqual(['00', '05', '55', '', ''])
})

it.each([
  ['10 mg', ' ۱۰  MG', true],
  ['0.5 ml', '\u200f٠٫٥ ml', true],
  ['1000', '۱٬۰۰۰', true],
  ['0.5 ml', '5 ml', false],
  [null, '', false],
])('takes %j and %j for the same dose: %s', (strength, amount, same) => {
  expect(sameDoseText(strength, amount)).toBe(same)
})

it.each([
  ['Europe/Berlin', 'Europe/Berlin'],
  ['UTC', 'Asia/Tehran'],
  [undefined, 'Asia/Tehran'],
])('means the times of a device in %s in %s', (timeZone, meant) => {
  vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions').mockReturnValue({ timeZone } as never)
  expect(scheduleTimeZone()).toBe(meant)
})
