/*
 * Lays out a child's past and coming sessions and tasks around the present day, then keeps them
 * there as days pass. seedWeeks writes the steps and stores the day they were laid for in
 * planSeedDay. The first staff step of keepingCurrent compares that day with today and shifts the
 * seeded steps by the difference. The second restarts the HOSTED session whenever it is over,
 * which is why the first leaves it alone.
 */
import { stepPlaceOf } from '../../attachments/evidence.ts'
import { storeFile } from '../../attachments/store-file.ts'
import { DAY_MS, dayIn, iso, MINUTE_MS, TEHRAN } from '../../centres/calendar.ts'
import { NIKA_AT, uidOf } from '../../centres/seed/centres.ts'
import type { Ground } from '../../ground/ground.ts'
import type { StaffStep } from '../../ground/staff.ts'
import { DRAWINGS } from '../../journey/seed/drawings.ts'
import { ELHAM, REZA } from '../../testing/people.ts'
import { createHosting } from '../hosted.ts'
import { createSteps, type NewSession, type NewTask } from '../steps.ts'

/**
 * Ties the seeded session to both staff steps. Kept data hold this id, and isOver treats an id it
 * cannot find as never over.
 */
const HOSTED = 'nika-hosted'
/**
 * Tehran's offset of three and a half hours is a multiple of five minutes, so midnight there is
 * itself a round time and rounding down cannot reach the day before. 10:07 becomes 10:05.
 */
const FIVE_MINUTES_MS = 5 * MINUTE_MS

/**
 * Holds one row: the day on which the seeded steps now stand.
 */
export const seedDaySchema = 'CREATE TABLE planSeedDay (day TEXT) STRICT;'

/**
 * An empty done object still counts as done, because addTask tests only for its presence.
 */
export type SeededTask = NewTask & { done?: { note?: string; withPicture?: boolean } }

/** The result is the task's id. */
export function addTask(ground: Ground, patientRef: string, { done, ...given }: SeededTask) {
  const steps = createSteps(ground)
  const { id, startsAt } = steps.addTask(patientRef, given)
  if (!done) return id
  const file = { bytes: DRAWINGS[2], kind: 'image', mime: 'image/png', name: 'حلقه‌ها.png' }
  // The picture's place is made from the task's id, so the task has to be added first.
  const attachmentRefs = done.withPicture ? [storeFile(ground, '', stepPlaceOf(id), file)] : []
  // A task starts at midnight unless told otherwise, so 0.8 of a day later is 19:12. For a task of
  // today that may still lie ahead, and at 10:00 the record is dated 10:00 instead.
  const recordedAt = iso(Math.min(ground.clock.now(), startsAt + 0.8 * DAY_MS))
  // This record is what makes taskStatus answer "completed", whatever day the task is due.
  steps.record(id, { note: done.note, attachmentRefs, recordedAt })
  return id
}

/** The last round time, which is on today's date at any hour. */
const justNow = ({ clock }: Ground) => clock.now() - (clock.now() % FIVE_MINUTES_MS)

export function heldBy(ground: Ground, phone: string) {
  const practitionerUid = uidOf(ground, phone)
  return { practitionerUid, practitioner: ground.accounts.find(practitionerUid)?.displayName }
}

export function seedWeeks(ground: Ground): void {
  const steps = createSteps(ground)
  const now = ground.clock.now()
  ground.db.put('planSeedDay', { day: dayIn(now, TEHRAN) })

  // An entry's own fields win over the common ones. The creation date lies 30 days back because
  // isSeenOver hides steps made after a connection ended; dated now, they would vanish for a
  // family whose connection ended last week.
  function lay(patientRef: string, sessions: NewSession[], tasks: SeededTask[]): void {
    const common = { isSeed: true, createdAt: now - 30 * DAY_MS }
    for (const one of sessions) steps.addSession(patientRef, { ...common, ...one })
    for (const one of tasks) addTask(ground, patientRef, { ...common, ...one })
  }

  // Without a time of its own, a session gets addSession's 16:00 and lasts 45 minutes.
  const speech = { title: 'گفتاردرمانی', ...heldBy(ground, REZA) }
  const occupation = { title: 'کاردرمانی', ...heldBy(ground, ELHAM) }
  const play = { title: 'بازی گروهی', practitioner: 'نگار کاظمی', isGroup: true, minutes: 60 }
  const fromReza = { practitioner: speech.practitioner, role: 'گفتاردرمانگر' }
  const fromElham = { practitioner: occupation.practitioner, role: 'کاردرمانگر' }
  const rated = { state: 'completed', feedback: 'skipped' } as const
  // A destination is enough to make addSession choose the online mode.
  const hosted = { destination: 'hosted', isScripted: true }

  // Days count from today, and a missing day means today. A past session without a state stays
  // "scheduled", so on an open connection it awaits an update. The one 20 minutes ahead is
  // "upcoming" for five minutes, until the 15-minute join window opens.
  lay(
    NIKA_AT.baran,
    [
      { ...speech, ...rated, day: -14 },
      { ...occupation, ...rated, day: -10, at: '10:00' },
      { ...play, ...rated, day: -7, at: '18:00' },
      { ...occupation, day: -6, at: '10:00', state: 'incomplete' },
      { ...speech, id: 'nika-delivered-speech', day: -4, state: 'completed' },
      { ...occupation, id: 'nika-delivered', day: -3, at: '10:00', state: 'completed' },
      { ...occupation, day: -2, at: '10:00', state: 'cancelled' },
      { ...speech, day: -2, at: '17:30', mode: 'online', state: 'no_show', rescheduled: true },
      { ...play, day: -1, at: '18:00' },
      { ...speech, ...hosted, id: HOSTED, startsAt: justNow(ground), minutes: 60 },
      {
        id: 'nika-external',
        title: 'مشاورهٔ والدین',
        practitioner: 'مهناز توکلی',
        inMinutes: 20,
        destination: 'https://meet.baran.example/nika',
      },
      { ...play, id: 'nika-group', day: 1, at: '18:00' },
      { ...occupation, day: 2, at: '11:00', mode: 'off_site', rescheduled: true },
      { ...speech, ...hosted, day: 3 },
      { ...occupation, day: 7, at: '10:00' },
      { ...speech, day: 10, mode: 'online' },
      { ...occupation, title: 'ارزیابی سه‌ماهه', day: 21, at: '09:30', minutes: 90 },
    ],
    [
      { ...fromReza, title: 'نام بردن میوه‌ها', day: -8, done: {} },
      {
        ...fromElham,
        id: 'nika-done',
        title: 'نخ کردن حلقه‌ها',
        day: -3,
        done: { note: 'سه تای اول را با هم نخ کردیم. بقیه را خودش رفت.', withPicture: true },
      },
      {
        ...fromElham,
        id: 'nika-overdue',
        title: 'راه رفتن روی خط',
        notes: 'با چسب کاغذی خطی دومتری روی زمین بکشید. سه بار رفت و برگشت کافی است.',
        day: -2,
      },
      {
        ...fromElham,
        id: 'nika-due',
        title: 'چیدن حلقه‌ها',
        notes: 'حلقه‌ها را از بزرگ به کوچک بچیند. اگر شد، عکس یا ویدیوی کوتاهی بفرستید.',
      },
      { ...fromReza, title: 'فوت کردن حباب', done: { note: 'خیلی خندید. پنج دقیقه ادامه داد.' } },
      {
        ...fromReza,
        id: 'nika-to-do',
        title: 'کتاب خواندن پیش از خواب',
        notes: 'سر هر صفحه مکث کنید تا نیکا چیزی را نشان بدهد یا نام ببرد.',
        day: 2,
      },
      { title: 'بستن دکمه‌های درشت', day: 8 },
    ],
  )

  const physio = { title: 'فیزیوتراپی', practitioner: 'بهرام یگانه', at: '12:00' }
  const fromBahram = { practitioner: physio.practitioner, role: 'فیزیوتراپیست' }
  lay(
    NIKA_AT.sepidar,
    [
      { ...physio, ...rated, day: -13 },
      { ...physio, ...rated, day: -6 },
      { ...physio, id: 'nika-left', day: 0 },
    ],
    [{ ...fromBahram, id: 'nika-left-task', title: 'ایستادن روی یک پا' }],
  )

  const water = { title: 'آب‌درمانی', practitioner: 'شیرین دادگر', at: '15:00' }
  lay(
    NIKA_AT.narvan,
    [
      { ...water, day: 1 },
      { ...water, day: 8 },
    ],
    [{ practitioner: water.practitioner, role: 'فیزیوتراپیست', title: 'پا زدن در وان' }],
  )
}

/** Kept data grow old: the seeded steps move on with the days, and one can always be joined. */
export function keepingCurrent(ground: Ground): StaffStep[] {
  const { db, clock } = ground
  const { sessions, tasks, move } = createSteps(ground)
  // Asked anew at each call, since the staff steps outlive the day on which they were made.
  const today = () => dayIn(clock.now(), TEHRAN)
  const isOver = (id: string) => (sessions.find(id)?.endsAt ?? Infinity) <= clock.now()
  const anew = { state: 'scheduled', report: undefined } as const

  return [
    {
      // Comparing as text works because days are written year first. Once the row says today,
      // nothing waits.
      waiting: () =>
        db
          .all<{ day: string }>('SELECT day FROM planSeedDay WHERE day < ?', today())
          .map(({ day }) => day),
      finish(day) {
        // Both days parse as midnight UTC, so the difference is a whole number of days: from
        // 2026-03-21 to 2026-03-23 it is 48 hours.
        const passed = Date.parse(today()) - Date.parse(day)
        for (const { id, startsAt } of sessions.where((one) => one.isSeed && one.id !== HOSTED)) {
          move(id, startsAt + passed)
        }
        for (const { id, startsAt } of tasks.where((one) => one.isSeed)) {
          tasks.change(id, { startsAt: startsAt + passed })
        }
        // Without this the same day would wait again, and the next round would shift everything a
        // second time.
        db.run('UPDATE planSeedDay SET day = ?', today())
      },
    },
    {
      waiting: () => [HOSTED].filter(isOver),
      finish(id) {
        // Closing comes before the move, while the session still has its finished times.
        createHosting(ground).close(id)
        // The length is kept: a session from 10:05 to 11:05, found over at 11:07, now runs from
        // 11:05 to 12:05.
        move(id, justNow(ground), anew)
      },
    },
  ]
}
