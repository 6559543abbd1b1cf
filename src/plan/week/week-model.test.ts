/*
 * Pins down the week's date rules across device time zones: where a week starts, which span is
 * read for it, on which day a session is listed, and when the week is read again. It also covers
 * the neighbours that rest on the same times, the device's own time and the state of joining.
 * Zones are set by stubbing `TZ`, while the session times carry the centre's offset of +03:30, so
 * the two can disagree.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { normalizeAgendaStep } from '../api/records.ts'
import { ownTime } from '../own-time.ts'
import { joinStateOf } from '../session/join-rules.ts'
import {
  agendaRange,
  dateOf,
  dotsOf,
  formatPlanDay,
  horizonBounds,
  planWeekStart,
  refreshDelay,
  stepsOn,
  weekDaysFrom,
} from './week-model.ts'

// Otherwise a stubbed zone would leak into the tests that follow.
afterEach(() => vi.unstubAllEnvs())

/**
 * The start doubles as the id, so expected lists can be written as times. `schedule` adds to the
 * default schedule, whereas a `schedule` or `metadata` inside `given` replaces the whole of it.
 */
function session(startsAt: string, given: object = {}, schedule: object = {}) {
  const step = normalizeAgendaStep({
    id: startsAt,
    title: 'Speech',
    stepTypeKey: 'session',
    status: 'upcoming',
    metadata: { mode: 'online' },
    schedule: { startsAt, timezone: 'Asia/Tehran', ...schedule },
    ...given,
  })
  // A step that could not be normalised stops the test here instead of passing as an empty list.
  if (!step) throw new Error('No step')
  return step
}

// biome-ignore format: a table.
test.each([
  ['ends the Persian year', 'Asia/Tehran', '2026-03-20', '2026-03-14', '14 15 16 17 18 19 20', '03-12T20:30', '03-21T20:30'],
  ['holds the Persian new year', 'Asia/Tehran', '2027-03-21', '2027-03-20', '20 21 22 23 24 25 26', '03-18T20:30', '03-27T20:30'],
  ['loses an hour', 'Europe/Berlin', '2026-04-03', '2026-03-28', '28 29 30 31 01 02 03', '03-26T23:00', '04-04T22:00'],
  ['gains an hour', 'Europe/Berlin', '2026-10-30', '2026-10-24', '24 25 26 27 28 29 30', '10-22T22:00', '10-31T23:00'],
  ['has a day without midnight', 'America/Santiago', '2026-09-06', '2026-09-05', '05 06 07 08 09 10 11', '09-04T04:00', '09-13T03:00'],
  ['begins today, far west', 'America/Phoenix', '2026-12-26', '2026-12-26', '26 27 28 29 30 31 01', '12-25T07:00', '01-03T07:00'],
])('a week that %s, in %s', (_, zone, today, saturday, days, from, to) => {
  // Has to come before any date is worked out, as the expected values depend on the zone.
  vi.stubEnv('TZ', zone)
  expect(planWeekStart(today)).toBe(saturday)
  expect(weekDaysFrom(saturday).map((day) => day.slice(8)).join(' ')).toBe(days)
  // The span has a day to spare at both ends. In Tehran 2026-03-14 begins at 03-13T20:30 UTC, yet
  // the read starts at 03-12T20:30.
  expect(agendaRange(saturday).map((instant) => instant.slice(5, 16))).toEqual([from, to])
})

// The new year falls on the second day of this week, so the number drops from 29 to 1 and the
// month changes.
test('the days around the Persian new year are named by its calendar', () => {
  const names = weekDaysFrom('2027-03-20').map((day) => formatPlanDay(dateOf(day), 'fa'))
  expect(names.slice(0, 2)).toEqual(['شنبه ۲۹ اسفند', 'یکشنبه ۱ فروردین'])
})

test.each(['Asia/Tehran', 'Europe/Lisbon', 'America/Vancouver', 'Pacific/Auckland'])(
  "a device in %s reads a centre's whole week, and lists it by the centre's days",
  (zone) => {
    vi.stubEnv('TZ', zone)
    const [first, last] = ['2026-06-06T00:00:00+03:30', '2026-06-12T23:59:00+03:30']
    const [from, to] = agendaRange('2026-06-06')
    // Shows why the spare day is needed: in Auckland the bare week would end at 06-12T12:00 UTC,
    // before the centre's last session at 06-12T20:29. The start is inclusive, the end exclusive.
    expect(new Date(from) <= new Date(first) && new Date(last) < new Date(to)).toBe(true)

    // One session a minute before the week and one whose start is no date. Together with the one
    // without a schedule, they must be listed nowhere.
    const unlisted = [session('2026-06-05T23:59:00+03:30'), session('soon')]
    const steps = [session(first), session(last), ...unlisted, session(first, { schedule: null })]
    const listed = weekDaysFrom('2026-06-06').map((day) =>
      stepsOn(day, steps, NOW).map(({ id }) => id),
    )
    expect(listed).toEqual([[first], [], [], [], [], [], [last]])
  },
)

// biome-ignore format: a table.
test.each([
  ['Asia/Tehran', '18:00', -5, '2026-06-10', ''],
  ['Europe/Berlin', '18:00', -5, '2026-06-10', '16:30'],
  ['UTC', '18:00', -5, '2026-06-10', '14:30'],
  ['America/Los_Angeles', '09:00', -5, '2026-06-09', 'Tuesday 22:30'],
  ['America/Los_Angeles', '09:00', -20 * 60, '2026-06-09', 'Tuesday 22:30'],
  ['America/Los_Angeles', '10:30', -5, '2026-06-09', '00:00'],
  ['Pacific/Auckland', '18:00', -5, '2026-06-11', 'Thursday 02:30'],
  ['Pacific/Auckland', '15:15', 20, '2026-06-11', '23:45'],
])('in %s, a session at %s is under today %i minutes from its start, and only there', (zone, at, minutes, today, own) => {
  vi.stubEnv('TZ', zone)
  const start = Date.parse(`2026-06-10T${at}+03:30`)
  const endsAt = new Date(start + 45 * 60_000).toISOString()
  const steps = [session(`2026-06-10T${at}+03:30`, { joinAvailable: true }, { endsAt })]
  const daysWithIt = (now: number) =>
    weekDaysFrom('2026-06-06').filter((day) => stepsOn(day, steps, now).length > 0)
  // Negative minutes lie before the start. With 20 the session is already running, as it lasts 45.
  const now = start + minutes * 60_000
  const listed = { day: '2026-06-10', count: 1, needsAction: true }
  expect(daysWithIt(now)).toEqual([today])
  // The dot has to move along with the session. At 09:00 in the centre it is 22:30 the evening
  // before in Los Angeles, so both belong to 2026-06-09 there.
  expect(dotsOf([listed], steps, now)).toEqual([{ ...listed, day: today }])
  expect(ownTime(new Date(start).toISOString(), 'en', 'Asia/Tehran')).toBe(own)
  // Three days on the session is over, and it is back on the centre's own day.
  expect(daysWithIt(now + 3 * 86_400_000)).toEqual(['2026-06-10'])
})

test.each([
  [null, '2026-07-01', '2026-06-06', '2026-06-27'],
  ['2026-05-29', '2026-06-01', '2026-05-23', '2026-06-06'],
  ['2026-08-01', 'one day', '2026-06-06', '2026-06-06'],
])('a plan from %s to %s opens the weeks from %s to %s', (earliest, latest, min, max) => {
  // Today's week is always within the bounds. A missing or unreadable end falls back to it, and so
  // does one on the wrong side of today: a latest day of 2026-06-01 still gives 2026-06-06.
  expect(horizonBounds({ earliest, latest }, '2026-06-10')).toEqual({ min, max })
})

/**
 * Test bodies above may use this, since they run after the whole file is loaded. The tables below
 * are built while it loads, so it must stay above them.
 */
const NOW = Date.parse('2026-06-10T10:00:00Z')
const inMinutes = (minutes: number) => new Date(NOW + minutes * 60_000).toISOString()

test.each<[string, ReturnType<typeof session>, number | null]>([
  ['when it opens', session(inMinutes(20)), 5 * 60_000 + 250],
  ['when it ends', session(inMinutes(10), {}, { endsAt: inMinutes(55) }), 55 * 60_000 + 250],
  ['without an end', session(inMinutes(0), { status: 'awaiting_update' }), 15 * 60_000 + 250],
  ['within a day', session(inMinutes(3 * 24 * 60)), 86_400_000],
  ['never once it is over', session(inMinutes(-15)), null],
  ['never once it is settled', session(inMinutes(20), { status: 'cancelled' }), null],
  ['never once it is left', session(inMinutes(20), { status: 'no_longer_updating' }), null],
])('a session is read again %s', (_, step, delay) => {
  // A session opens 15 minutes before its start: one in 20 minutes gives 5 minutes, plus 250 ms.
  // Without an end it counts as over 15 minutes after the start. The wait is capped at one day,
  // and null means that no timer is needed.
  expect(refreshDelay([step], NOW)).toBe(delay)
})

test.each<[minutes: number, given: object, live: boolean, state: string]>([
  [20, {}, true, 'before_window'],
  [15, {}, true, 'no_destination'],
  [20, { schedule: null }, true, 'no_destination'],
  [20, { status: 'in_progress' }, true, 'no_destination'],
  [20, { joinAvailable: true }, true, 'open'],
  [0, { joinAvailable: true }, false, 'hidden'],
  [0, { joinAvailable: true, status: 'awaiting_update' }, true, 'hidden'],
  [0, { joinAvailable: true, metadata: { mode: 'in_clinic' } }, true, 'hidden'],
])('%i minutes before a session with %j, live %s, joining is %s', (minutes, given, live, state) => {
  // A session under way, or one that can already be joined, does not wait for the 15 minutes. A
  // record that is not live, or a session in the clinic, hides joining even when `joinAvailable`
  // is set.
  expect(joinStateOf(session(inMinutes(minutes), given), live, NOW)).toBe(state)
})
