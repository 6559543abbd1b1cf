/*
 * Fills an empty set of rooms with people, talk, reports and events, all dated relative to the
 * clock's present moment. Accounts come first because `uidOf` throws for an unknown number; then
 * `layTalk` creates the rooms that `layTrouble` and `layEvents` write into. The texts come from
 * `talk.ts` and the fixed ids from `ids.ts`, which the tests use too.
 */
import type { Ground } from '../../ground/ground.ts'
import { AMIR, ELHAM, MARYAM } from '../../testing/people.ts'
import type { NewEvent } from '../events.ts'
import type { Parts } from '../parts.ts'
import { DAY_MS } from '../store.ts'
import { EVENTS, PARENTS, ROOMS, roomOfPublicEvent } from './ids.ts'
import { COMMENTS, NAMES, SEEDED_ROOMS } from './talk.ts'

const HOUR_MS = 60 * 60 * 1000

const { leila, babak, shirin, kamran, golnaz, pouya } = PARENTS

/** The rooms, their talk and their events as people find them on the first day. */
export function seedRooms({ db, clock, accounts }: Ground, parts: Parts): void {
  const { rooms, events, pins, reports, comments } = parts
  // Negative hours lie in the future: `ago(-0.5)` is half an hour from now. Rounding keeps
  // fractions such as 97.6 hours in whole milliseconds.
  const ago = (hours: number) => clock.now() - Math.round(hours * HOUR_MS)
  // Here positive hours lie ahead, the reverse of `ago`. The result is cut down to a half hour, so
  // 48 hours from 10:50 gives 10:30.
  const onTheHour = (hours: number) => Math.floor(ago(-hours) / (HOUR_MS / 2)) * (HOUR_MS / 2)

  function uidOf(phone: string): string {
    const account = accounts.byPhone(phone)
    if (!account) throw new Error(`The seed has nobody with the number ${phone}`)
    return account.uid
  }

  function layTalk(): void {
    for (const { room, host, members, lines } of SEEDED_ROOMS) {
      const { roomId, priceToman } = rooms.create(room, uidOf(host))
      rooms.audit(roomId, uidOf(host), 'room.create', { at: ago(40 * 24) })
      for (const [phone, role] of members) {
        rooms.admit(roomId, uidOf(phone), role)
        // In a room with a price, members need a paid period: this one runs for 20 more days.
        if (priceToman) rooms.changeStanding(roomId, uidOf(phone), { paidUntil: ago(-20 * 24) })
      }
      // The lines are added in their listed order, which must therefore be from the oldest to the
      // newest.
      for (const [hours, phone, body, pinned] of lines) {
        const createdAt = ago(hours)
        const said = { conversationId: roomId, senderId: uidOf(phone), body, createdAt }
        const { id } = rooms.chat.add(said)
        if (pinned) pins.add(roomId, uidOf(host), id, createdAt)
      }
      // Spreads the joining dates three days apart: the host 40 days ago, the first member 37, a
      // seventh 19. That is still before the oldest line, 160 hours back. `seenSeq` is set to the
      // number of lines, so the seeded talk counts as seen.
      for (const [index, phone] of [host, ...members.map(([phone]) => phone)].entries()) {
        db.run(
          'UPDATE members SET joinedAt = ?, seenSeq = ? WHERE conversationId = ? AND uid = ?',
          ago(40 * 24) + index * 3 * DAY_MS,
          lines.length,
          roomId,
          uidOf(phone),
        )
      }
    }
    // Maryam is invited but not admitted, so that she finds the centre's room in her list without
    // being a member.
    rooms.changeStanding(ROOMS.centre, uidOf(MARYAM), { invited: 1 })
  }

  function layTrouble(): void {
    const roomId = ROOMS.parents
    const reportedUid = uidOf(kamran)
    // Spread first in each report below, so that later fields can replace these, as the last
    // report does with `reportedUid`.
    const about = (reporter: string, hours: number) =>
      ({ roomId, reportedUid, reporterUid: uidOf(reporter), createdAt: ago(hours) }) as const
    const actionSummary = 'تذکر داده شد.'
    reports.file({ ...about(leila, 130), reasonId: 'spam', state: 'resolved', actionSummary })
    const warning = { at: ago(128), targetUid: reportedUid, reasonId: 'spam' }
    // The resolved report is filed as closed instead of going through `decide`, so its history is
    // written by hand, dated two hours after the report.
    rooms.audit(roomId, uidOf(AMIR), 'room.member.warn', { ...warning, note: 'اینجا تبلیغ نکنید.' })
    rooms.audit(roomId, uidOf(AMIR), 'room.report.resolve', warning)
    const note = 'قول درمان می‌دهد و شربت می‌فروشد.'
    // This one and the two after it stay open; the tests count on these three.
    reports.file({ ...about(shirin, 8), kind: 'message', reasonId: 'unsafe_advice', note })
    reports.file({ ...about(babak, 7), reasonId: 'spam' })
    // Above a moderator's rank.
    reports.file({
      ...about(kamran, 5),
      reportedUid: uidOf(ELHAM),
      reasonId: 'other',
      note: 'به پیام من جواب نمی‌دهد.',
    })
  }

  function layPublic(eventId: string, guests: string[], given: Omit<NewEvent, 'roomId'>): void {
    const { title, description } = given
    const roomId = roomOfPublicEvent(eventId)
    // The room names its pinned event before that event exists; the event is created right after,
    // since it needs the room's id.
    const room = { roomId, title, description: description ?? '', pinnedEventId: eventId }
    rooms.create({ ...room, visibility: 'event' }, uidOf(ELHAM))
    events.create({ ...given, eventId, roomId, scope: 'public' })
    for (const phone of guests) parts.publicEvents.seat(eventId, uidOf(phone))
  }

  function layEvents(): void {
    const over = { status: 'ended', recorded: 1, recording: 'ready' } as const
    events.create({
      eventId: EVENTS.coming,
      roomId: ROOMS.sleep,
      title: 'بیدار شدن‌های شبانه',
      description: 'چرا بیدار می‌شود، و نیمه‌شب چه کنیم که دوباره بخوابد.',
      startAt: onTheHour(48),
      durationMinutes: 45,
      recorded: 1,
    })
    rooms.change(ROOMS.sleep, { pinnedEventId: EVENTS.coming })
    // Not cut to the half hour, unlike the other events: it must be exactly 30 minutes away for
    // the host to be able to start it.
    events.create({
      eventId: EVENTS.startable,
      roomId: ROOMS.parents,
      title: 'دورهمی هفتگی',
      description: 'هر کس خواست از هفته‌اش می‌گوید. فقط گوش دادن هم خوب است.',
      startAt: ago(-0.5),
      mediaKind: 'video',
    })
    rooms.change(ROOMS.parents, { pinnedEventId: EVENTS.startable })
    const { startAt } = events.create({
      ...over,
      eventId: EVENTS.ended,
      roomId: ROOMS.sleep,
      title: 'یک ساعت پیش از خواب',
      description: 'ساختن برنامه‌ای آرام که هر شب تکرار شود.',
      startAt: onTheHour(-5 * 24),
    })
    for (const [index, [phone, text]] of COMMENTS.entries()) {
      const userId = uidOf(phone)
      // The role is read from the standing in the room, so `layTalk` must have admitted the
      // writers by now.
      const { role } = rooms.standingOf(ROOMS.sleep, userId)
      // Five minutes apart from the start of the event: the fourth comment falls 15 minutes in.
      comments.add({
        eventId: EVENTS.ended,
        userId,
        role,
        text,
        createdAt: startAt + index * 300_000,
      })
    }

    layPublic(EVENTS.free, [leila, babak, golnaz], {
      title: 'بازی‌هایی برای حرف زدن',
      description: 'پنج بازی ساده با وسایل خانه، که کودک را به گفتن تشویق می‌کند.',
      startAt: onTheHour(3 * 24),
      capacity: 100,
    })
    layPublic(EVENTS.paid, [shirin, pouya], {
      title: 'کارگاه آمادگی برای مدرسه',
      description: 'از گفت‌وگو با معلم تا روز اول: چه چیزهایی را از حالا تمرین کنیم.',
      startAt: onTheHour(6 * 24),
      durationMinutes: 90,
      mediaKind: 'video',
      priceToman: 250_000,
      capacity: 20,
      recorded: 1,
    })
    // Four guests for a capacity of four leave no seat free.
    layPublic(EVENTS.full, [leila, babak, shirin, golnaz], {
      title: 'حلقهٔ کوچک بدغذایی',
      description: 'چهار خانواده، و برای هر کدام یک ربع وقت.',
      startAt: onTheHour(4 * 24),
      capacity: 4,
    })
    layPublic(EVENTS.recorded, [babak, pouya], {
      ...over,
      title: 'خواهرها و برادرها',
      description: 'چطور برای فرزند دیگرمان هم وقت و حوصله بگذاریم.',
      startAt: onTheHour(-9 * 24),
    })
  }

  for (const [phone, firstName, lastName] of NAMES) {
    accounts.create({ phone, firstName, lastName, country: 'IR', personas: ['family'] })
  }
  layTalk()
  layTrouble()
  layEvents()
}
