/*
 * Runs the rooms service end to end in a lab that is built anew for each test, on a fake clock
 * that moves only when a test advances it. Requests go through the HTTP callers `as` and `inRoom`,
 * sockets through `deviceOf`, and shortcuts such as staff actions, the bank and pushes through
 * `lab.driver`. The expected names, roles and counts come from the seed, so a change to the seeded
 * rooms, reports or events can break assertions here.
 */
import { afterEach, beforeEach, describe, expect, it } from 'vitest'
import { createLab, type Lab } from '../lab.ts'
import { callerAt } from '../testing/call.ts'
import { deviceOf } from '../testing/device.ts'
import { createFakeClock, type FakeClock } from '../testing/fake-clock.ts'
import { AMIR, ELHAM, MARYAM, PARVIN, SARA } from '../testing/people.ts'
import { EVENTS, PARENTS, ROOMS } from './seed/ids.ts'
import { DAY_MS } from './store.ts'

let lab: Lab
let clock: FakeClock

// The lab must get this very clock, or advancing it in a test would not move the time the services
// see.
beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
})

// Whatever the lab has complained of during a test fails that test, even if its own assertions
// passed.
afterEach(() => {
  expect(lab.complaints).toEqual([])
  lab.close()
})

const as = (phone: string, path: string) =>
  callerAt(lab, `${lab.config.apiBaseUrl}/chat-v2${path}`, phone)
/**
 * Defaults to `ROOMS.parents`, the room with a full ladder of ranks: Maryam hosts, Elham is
 * co-host, Amir moderates, and Parvin is a plain member.
 */
const inRoom = (phone: string, roomId = ROOMS.parents) => as(phone, `/rooms/${roomId}`)
const uidOf = (phone: string) => lab.driver.person(phone).uid

describe('a room', () => {
  it("is listed for whom it is meant, and stays out of the chat's list", async () => {
    const idsOf = async (phone: string) =>
      (await as(phone, '/rooms')('GET', '')).rooms.map(({ roomId }: { roomId: string }) => roomId)
    expect(await idsOf(MARYAM)).toContain(ROOMS.centre)
    expect(await idsOf(SARA)).not.toContain(ROOMS.centre)
    expect(await inRoom(SARA, ROOMS.centre)('POST', '/join', {})).toMatchObject({ http: 404 })
    const { conversations } = await as(MARYAM, '/conversations')('GET', '')
    expect(JSON.stringify(conversations)).not.toContain(ROOMS.sleep)
  })

  it('opens its talk to members, with the roles of the writers', async () => {
    // The searched word occurs in just one seeded line of this room, hence the single match once
    // Sara has joined.
    const search = () => as(SARA, `/conversations/${ROOMS.sleep}`)('GET', '/search?q=پتوی')
    expect(await search()).toMatchObject({ http: 404 })
    await inRoom(SARA, ROOMS.sleep)('POST', '/join', {})
    expect((await search()).matches).toHaveLength(1)
    const { messages } = await as(SARA, `/conversations/${ROOMS.sleep}`)('GET', '/messages')
    // The first two seeded lines are by Elham, who hosts, and by Shirin, a plain member, whose
    // role is given as null.
    expect(messages.slice(0, 2)).toMatchObject([{ senderRole: 'host' }, { senderRole: null }])
  })

  it('holds pauses, slow mode, read-only and bans in its chat', async () => {
    const host = lab.driver.rooms.staff(MARYAM, ROOMS.parents)
    const write = (phone: string) => () => lab.driver.as(phone).send(ROOMS.parents, 'سلام')
    host.pause(PARVIN, 10, 'spam')
    expect(write(PARVIN)).toThrow('ROOM_RESTRICTED')
    // Ten minutes is the whole length of the pause, so Parvin may write again from this moment.
    await clock.advance(10 * 60_000)
    host.setSlowMode(30)
    write(PARVIN)()
    expect(write(PARVIN)).toThrow('ROOM_SLOW_MODE')
    await clock.advance(30_000)
    host.setReadOnly(true)
    expect(write(PARVIN)).toThrow('ROOM_READ_ONLY')
    // Two messages in a row show that a moderator is exempt from read-only and also from slow
    // mode, which is still set to 30 seconds.
    write(AMIR)()
    write(AMIR)()
    host.setReadOnly(false)
    host.ban(PARVIN, 'spam')
    expect(write(PARVIN)).toThrow('NOT_FOUND')
    expect(await inRoom(PARVIN)('POST', '/join', {})).toMatchObject({ code: 'ROOM_BLOCKED' })
    host.unban(PARVIN)
    // Parvin writes without joining again, so lifting the ban gives back the membership. Slow mode
    // does not stop this message, as the last one that got through was 30 seconds ago.
    write(PARVIN)()
  })

  // An undefined code means that the action went through. The rows don't build on each other: the
  // ban in the second is gone by the third, where Amir is refused for his rank alone. The last row
  // shows that a host does not outrank even herself.
  it.each([
    [PARVIN, 'warn', PARENTS.kamran, 'NOT_ROOM_STAFF'],
    [AMIR, 'ban', PARVIN, undefined],
    [AMIR, 'unban', PARVIN, 'REQUIRES_HIGHER_REVIEW'],
    [AMIR, 'warn', ELHAM, 'REQUIRES_HIGHER_REVIEW'],
    [ELHAM, 'warn', AMIR, undefined],
    [ELHAM, 'ban', MARYAM, 'REQUIRES_HIGHER_REVIEW'],
    [MARYAM, 'ban', MARYAM, 'REQUIRES_HIGHER_REVIEW'],
  ])('checks ranks: %s may %s %s, or hears %s', async (actor, action, target, code) => {
    const body = action === 'unban' ? {} : { reasonId: 'spam' }
    const answer = await inRoom(actor)('POST', `/manage/members/${uidOf(target)}/${action}`, body)
    expect(answer.code).toBe(code)
  })

  it("brings a report from its chat to the team, and the decision into the team's history", async () => {
    const report = { reportedUserId: uidOf(PARENTS.babak), reason: 'spam', alsoBlock: false }
    await as(PARVIN, '/reports')('POST', '', { ...report, conversationId: ROOMS.parents })
    const moderator = inRoom(AMIR)
    const { reports } = await moderator('GET', '/manage/reports?state=new')
    // The newest comes first: the report just made in the chat, then the seeded one about Elham
    // from five hours ago, which a moderator may see but not decide.
    expect(reports.slice(0, 2)).toMatchObject([{ kind: 'user', canAct: true }, { canAct: false }])
    const decide = (index: number) =>
      moderator('PATCH', `/manage/reports/${reports[index].reportId}`, { state: 'dismissed' })
    expect([(await decide(0)).http, (await decide(1)).http]).toEqual([200, 403])
    // The seed leaves three reports open and one resolved. The chat's report makes four open, and
    // dismissing it brings them back to three; the refused decision changes nothing.
    expect((await moderator('GET', '/manage')).counts.openReports).toBe(3)
    expect((await moderator('GET', '/manage/audit')).entries[0].action).toBe('room.report.dismiss')
  })

  it('lets a banned person appeal, once at a time and not again at once', async () => {
    lab.driver.rooms.staff(AMIR, ROOMS.parents).ban(PARVIN, 'spam')
    const banned = inRoom(PARVIN)
    const appeal = () => banned('POST', '/appeal', { note: '' })
    await appeal()
    expect(await appeal()).toMatchObject({ code: 'APPEAL_PENDING' })
    // Lets the staff deal with the waiting appeal, which they reject. That starts the wait of
    // 86,400 seconds, one day, before another appeal.
    lab.driver.letStaffWork()
    expect(await banned('GET', '/me')).toMatchObject({
      banned: true,
      appeal: { state: 'rejected' },
    })
    expect(await appeal()).toMatchObject({ code: 'APPEAL_COOLDOWN', retryAfterSeconds: 86_400 })
    await clock.advance(DAY_MS)
    await inRoom(PARVIN)('POST', '/appeal', { note: 'ببخشید' })
    // It is the appeal that is upheld here, not the ban: Parvin is no longer banned afterwards.
    lab.driver.rooms.decideAppeal(PARVIN, 'uphold')
    expect(await inRoom(PARVIN)('GET', '/me')).toMatchObject({ banned: false, appeal: null })
  })
})

describe('money', () => {
  const PAID_IN_VAIN = { full: { code: 'paid_but_full' }, closed: { code: 'paid_but_closed' } }

  it('buys a month of a room once, however late the bank confirms it', async () => {
    const join = () => inRoom(SARA, ROOMS.paid)('POST', '/join', {})
    expect(await join()).toMatchObject({ http: 402, priceToman: 180_000 })
    // Splits the payment from its confirmation: Sara comes back with `result=paid` while the order
    // is still unconfirmed, and joining must answer that it is pending instead of asking for money
    // again.
    lab.driver.bank.confirmLate(SARA)
    expect(lab.driver.bank.pay(SARA)).toMatch(/\/rooms\/room-paid\?order=\w+&result=paid$/)
    expect(await join()).toMatchObject({ code: 'PAYMENT_PENDING' })
    lab.driver.bank.confirm()
    // The calls run one after the other. The first makes Sara a member, the second finds her one
    // already, and neither opens a second order.
    expect([await join(), await join()]).toMatchObject([{ alreadyMember: false }, { http: 200 }])
    expect(lab.driver.bank.ordersOf(SARA)).toHaveLength(1)

    const preview = () => inRoom(SARA, ROOMS.paid)('GET', '/preview')
    // The paid month is over, but three days of grace follow in which she is still a member. The
    // new price of 250,000 does not touch her: renewing is offered at the 180,000 she paid before.
    await clock.advance(30 * DAY_MS)
    lab.driver.rooms.change(ROOMS.paid, { priceToman: 250_000 })
    expect(await preview()).toMatchObject({
      isMember: true,
      subscription: { status: 'grace', priceToman: 180_000 },
    })
    expect(await join()).toMatchObject({ http: 402, priceToman: 180_000 })
    // Day 33 ends the grace, and the membership with it.
    await clock.advance(3 * DAY_MS)
    expect(await preview()).toMatchObject({ isMember: false })
  })

  // Each row gives the answer to the first request after paying, the answer to the next, and what
  // happens between ordering and paying. That last part is a function because `lab` does not exist
  // yet when the table is built.
  it.each([
    [{ registered: true }, { code: 'already_registered' }, () => {}],
    [PAID_IN_VAIN.full, PAID_IN_VAIN.full, () => lab.driver.rooms.fillSeats(EVENTS.paid)],
    [
      PAID_IN_VAIN.closed,
      PAID_IN_VAIN.closed,
      () => lab.driver.rooms.changeEvent(EVENTS.paid, { status: 'cancelled' }),
    ],
  ])('for a seat ends in %o, then in %o, and no second order', async (first, again, meanwhile) => {
    const register = () => as(SARA, `/events/${EVENTS.paid}`)('POST', '/register', {})
    expect(await register()).toMatchObject({ http: 402 })
    // Must run after the order is opened and before it is paid, so that the money arrives for a
    // seat that can no longer be given.
    meanwhile()
    lab.driver.bank.pay(SARA)
    expect([await register(), await register()]).toMatchObject([first, again])
    expect(lab.driver.bank.ordersOf(SARA)).toHaveLength(1)
  })
})

describe('a live event', () => {
  const eventId = EVENTS.startable
  // The name under which the media server knows the event; the socket messages below pass it as
  // their `conversationId`.
  const mediaRoom = `evt:${eventId}`
  const at = (phone: string) => lab.driver.rooms.at(phone, eventId)
  const roster = (phone: string) => inRoom(phone)('GET', `/events/${eventId}/roster`)

  it('pushes its start once, to those who asked for it, and leads each where they may go', async () => {
    const { babak, kamran, shirin } = PARENTS
    const asking = [PARVIN, SARA, kamran, babak]
    for (const phone of [...asking, shirin]) {
      // The phone number serves as the push token, so that `pushed` can pick out what each
      // person's device received.
      const device = { kind: 'fcm', token: phone, platform: 'android', channel: 'direct' }
      const place = { app: 'family', deployment: 'ir', locale: 'fa', timezone: 'Asia/Tehran' }
      const call = callerAt(lab, lab.config.notificationBaseUrl, phone)
      await call('PUT', '/v1/subscriptions', { ...device, ...place })
    }
    for (const phone of asking) at(phone).remind(true)
    // Babak mutes events for this room and Kamran is banned from it, each after asking for the
    // reminder; Shirin has a device but never asked. None of the three may get a push.
    await inRoom(babak)('PUT', '/notifications', { events: false })
    lab.driver.rooms.staff(MARYAM, ROOMS.parents).ban(kamran, 'spam')
    at(MARYAM).start()
    // The second start, by the co-host, must not push again: each list below holds exactly one
    // entry.
    at(ELHAM).start()
    const pushed = (phone: string) => lab.driver.takePushes(`fcm ${phone}`).map(({ data }) => data)
    const started = { type: 'room.event.started', apc: 'family' }
    expect(pushed(PARVIN)).toEqual([{ ...started, url: `/rooms/room-parents/live/${eventId}` }])
    // Sara is not a member of the room, so her link leads to the event's page and not to the live
    // one.
    expect(pushed(SARA)).toEqual([{ ...started, url: `/rooms/room-parents/events/${eventId}` }])
    expect([kamran, babak, shirin].flatMap(pushed)).toEqual([])
  })

  it('keeps no place on the stage for whoever has left the room', async () => {
    at(MARYAM).start()
    at(MARYAM).invite(PARVIN)
    at(PARVIN).accept()
    await inRoom(PARVIN)('POST', '/leave', {})
    // Joining again matters: the place must have been given up on leaving, not just hidden while
    // she was away.
    await inRoom(PARVIN)('POST', '/join', {})
    expect(at(PARVIN).roster().myState.onStage).toBe(false)
  })

  it('shows hands to the team only, and forgets who sends no heartbeat', async () => {
    expect(at(AMIR).start).toThrow('REQUIRES_HIGHER_REVIEW')
    at(MARYAM).start()
    lab.driver.rooms.fillAudience(eventId, 500)
    await inRoom(PARVIN)('POST', `/events/${eventId}/attend`, {})
    at(PARVIN).raiseHand()
    expect(await roster(PARVIN)).not.toHaveProperty('raisedHands')
    // 500 filled in and Parvin make 501. After 90 seconds without a heartbeat from her, only the
    // 500 are counted.
    expect(await roster(AMIR)).toMatchObject({
      stage: [{ role: 'host' }],
      audienceCount: 501,
      raisedHands: [{ userId: uidOf(PARVIN), position: 1 }],
    })
    await clock.advance(90_000)
    expect(await roster(AMIR)).toMatchObject({ audienceCount: 500 })
  })

  it('takes sound only from the stage, and not from whom staff have muted or removed', async () => {
    expect(() => lab.driver.enterRoom(PARVIN, mediaRoom)).toThrow('may not join')
    at(MARYAM).start()
    expect(() => lab.driver.enterRoom(SARA, mediaRoom)).toThrow('may not join')
    const { socket, take } = deviceOf(lab, PARVIN).listen([
      'room:transport-created',
      'room:produced',
    ])
    // Sends one message, lets the work settle and returns the first event heard back. Undefined
    // means that the server gave no answer, which `sends` reads as a refusal to take the media.
    async function say(event: string, fields: object = {}) {
      socket.emit(event, { conversationId: mediaRoom, ...fields })
      await clock.settle()
      return take()[0]
    }
    await say('room:join')
    const transportId = (await say('room:create-transport', { direction: 'send' }))?.id
    const sends = async (kind = 'audio') =>
      (await say('room:produce', { transportId, kind, rtpParameters: { encodings: [] } })) !==
      undefined

    expect(at(PARVIN).accept).toThrow('NOT_INVITED')
    expect(await sends()).toBe(false)
    at(MARYAM).invite(PARVIN)
    at(PARVIN).accept()
    expect(await sends()).toBe(true)
    at(PARVIN).setMuted(false)
    // A staff mute holds back sound but not video, and Parvin muting herself on top of it changes
    // nothing. Once she unmutes herself, sound is taken again.
    at(AMIR).mute(PARVIN)
    at(PARVIN).setMuted(true)
    expect([await sends(), await sends('video')]).toEqual([false, true])
    at(PARVIN).setMuted(false)
    expect(await sends()).toBe(true)
    at(AMIR).toAudience(PARVIN)
    expect(await sends()).toBe(false)
    at(AMIR).remove(PARVIN)
    // Removal also puts her out of the media room she had joined, besides barring her from
    // attending or entering again.
    expect(lab.driver.peopleInRoom(mediaRoom)).toEqual([])
    expect(at(PARVIN).attend).toThrow('REMOVED_FROM_EVENT')
    expect(() => lab.driver.enterRoom(PARVIN, mediaRoom)).toThrow('may not join')
  })

  it('lets a muted speaker speak on another device, and lists nobody as heard who has gone', async () => {
    const microphone = () => lab.driver.rooms.guest(PARVIN, eventId).microphone
    async function joinOnNewDevice() {
      const { socket } = deviceOf(lab, PARVIN).listen([])
      socket.emit('room:join', { conversationId: mediaRoom })
      await clock.settle()
      return socket
    }
    at(MARYAM).start()
    at(MARYAM).invite(PARVIN)
    at(PARVIN).accept()
    await joinOnNewDevice()
    at(PARVIN).setMuted(false)
    at(MARYAM).mute(PARVIN)
    const second = await joinOnNewDevice()
    // Joining from a second device does not by itself undo the mute by staff; Parvin has to unmute
    // herself.
    expect(microphone()).toBe('off')
    at(PARVIN).setMuted(false)
    second.emit('room:leave', { conversationId: mediaRoom })
    await clock.settle()
    // The first device has not left, yet the microphone must read as off once the second, the one
    // she spoke from, is gone.
    expect(microphone()).toBe('off')
  })

  it('follows the console at once: a role given or taken, a removal and a ban', async () => {
    const address = `${lab.config.apiBaseUrl}/notifications`
    const { socket, take } = deviceOf(lab, AMIR).listen(['room-event:stage'], address)
    const staff = lab.driver.rooms.staff(MARYAM, ROOMS.parents)
    at(MARYAM).start()
    for (const speaker of [PARVIN, PARENTS.babak]) {
      at(MARYAM).invite(speaker)
      at(speaker).accept()
    }
    socket.emit('event:subscribe', { roomId: ROOMS.parents, eventId })
    // The subscription must be in place before the staff act. The invitations above came earlier
    // and are not among the four notices expected.
    await clock.settle()
    staff.takeRole(ELHAM, 'cohost')
    staff.appoint(ELHAM, 'moderator')
    staff.remove(PARVIN)
    staff.ban(PARENTS.babak, 'spam')
    await clock.settle()
    // Four staff actions, four notices: a role taken, a role given, a removal and a ban.
    expect(take()).toHaveLength(4)
    lab.driver.rooms.add(PARVIN, ROOMS.parents)
    expect(at(PARVIN).roster().myState.onStage).toBe(false)
  })

  it('tells subscribers of changes, and of reactions other than their own', async () => {
    // This is also the order in which the notices must arrive. The single reaction at the end is
    // Maryam's; Parvin's own is not sent back to her.
    const notices = ['room-event:status', 'event:changed', 'room-event:stage', 'event:reaction']
    const address = `${lab.config.apiBaseUrl}/notifications`
    const { socket, take } = deviceOf(lab, PARVIN).listen(notices, address)
    const ids = { roomId: ROOMS.parents, eventId }
    socket.emit('room:subscribe', { roomId: ROOMS.parents })
    socket.emit('event:subscribe', ids)
    await clock.settle()
    at(MARYAM).start()
    socket.emit('event:react', { ...ids, emoji: '👍' })
    at(MARYAM).react('👏')
    await clock.settle()
    expect(take().map(({ event }) => event)).toEqual(notices)
  })

  it('pages its comments towards the older, and keeps no word of a removed one', () => {
    at(MARYAM).start()
    lab.driver.rooms.fillComments(eventId, 60)
    const asked = at(PARVIN).comment('پرسش')
    at(MARYAM).comment('پاسخ', asked)
    expect(() => at(PARENTS.babak).removeComment(asked)).toThrow('REQUIRES_HIGHER_REVIEW')
    at(AMIR).removeComment(asked)
    const first = at(PARVIN).comments()
    // The answer to the removed question is on this page too, so it must not carry the question's
    // words either.
    expect(JSON.stringify(first)).not.toContain('پرسش')
    const second = at(PARVIN).comments(Number(first.nextCursor))
    // 60 filled in, the question and its answer make 62, or 50 and 12: the removed comment still
    // takes its place. A null cursor marks the last page.
    expect([first.comments.length, second.comments.length, second.nextCursor]).toEqual([
      50,
      12,
      null,
    ])
  })

  it('leaves a recording that only members can fetch', async () => {
    const link = (phone: string) => as(phone, `/events/${EVENTS.ended}`)('GET', '/recording-url')
    expect(await link(SARA)).toMatchObject({ http: 403 })
    expect(await (await lab.fetch((await link(MARYAM)).url)).text()).toMatch(/^RIFF/)
  })
})
