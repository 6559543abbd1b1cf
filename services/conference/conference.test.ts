/*
 * Plays several people in one seeded room and checks what roles, settings and membership allow
 * them. People enter through the driver and act as a client would, while the list of rooms is read
 * over HTTP from a device. The clock is a fake one, so work that staff do after a delay happens
 * only when a test moves the time.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createLab, type Lab } from '../lab.ts'
import { deviceOf } from '../testing/device.ts'
import { createFakeClock, type FakeClock } from '../testing/fake-clock.ts'
import { AMIR, ELHAM, MARYAM, PARVIN, SARA } from '../testing/people.ts'
import { SEEDED_ROOM } from './seed/evening.ts'

let clock: FakeClock
let lab: Lab

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock, staffDelayMs: 8000 })
})

afterEach(() => {
  lab.close()
  expect(lab.complaints).toEqual([])
})

const enter = (phone: string) => lab.driver.enterRoom(phone, SEEDED_ROOM)
const uidOf = (phone: string) => lab.driver.person(phone).uid

it('keeps roles and settings after everybody has left, and holds people to them', async () => {
  // Maryam is the host, Parvin the co-host and Amir a plain member until the next line.
  const [maryam, parvin, amir] = [enter(MARYAM), enter(PARVIN), enter(AMIR)]
  parvin.act('room:add-cohost', { userId: uidOf(AMIR) })
  maryam.act('chat:update-room', {
    meta: { summary: '', published_at: null },
    allowRaisedHands: false,
    allowComments: false,
  })
  // With nobody left in the room, the checks below can be met only from what was stored.
  for (const person of [maryam, parvin, amir]) person.leave()

  expect((await deviceOf(lab, SARA).ask('GET', '/rooms?status=active')).rooms).toMatchObject([
    { coHost: [uidOf(PARVIN), uidOf(AMIR)], description: null, links: [expect.any(String)] },
  ])
  // Sara is a member but no leader, so both settings that Maryam turned off apply to her. Elham is
  // no member and isn't told that the room exists.
  expect(() => enter(SARA).act('room:raise-hand')).toThrow('Only a cohost')
  expect(() => lab.driver.as(SARA).send(SEEDED_ROOM, 'سلام')).toThrow('Comments are off')
  expect(() => enter(ELHAM)).toThrow('no such room')
})

it('lets anybody into a public room until it is deactivated, and the blocked write nothing', async () => {
  const listed = async () => (await deviceOf(lab, ELHAM).ask('GET', '/rooms?status=all')).rooms
  const maryam = enter(MARYAM)
  // status=all still leaves out rooms that are for members only.
  expect(await listed()).toEqual([])
  maryam.act('chat:update-room', { membersOnly: false })
  expect(await listed()).toMatchObject([{ conversationId: SEEDED_ROOM, isPublic: true }])
  // Still the five relatives: Elham has seen the room in the list, which did not make her a
  // member.
  expect(lab.driver.conference().facts().memberCount).toBe(5)

  enter(ELHAM)
  lab.driver.as(ELHAM).send(SEEDED_ROOM, 'سلام')
  maryam.act('room:block-participant', { userId: uidOf(ELHAM) })
  expect(() => lab.driver.as(ELHAM).send(SEEDED_ROOM, 'سلام')).toThrow('blocked')

  maryam.act('chat:deactivate-conversation')
  // Ending the room closes it to the public and removes its members, so even Sara, a member from
  // the start, is refused next.
  expect(await listed()).toEqual([])
  expect(() => enter(SARA)).toThrow('no such room')
})

// Parvin, though a co-host, may neither rename nor end the room, nor change who the co-hosts are.
// Amir may not touch the settings.
it.each([
  [PARVIN, 'chat:update-conversation', { title: 'Mine' }],
  [PARVIN, 'chat:deactivate-conversation', {}],
  [PARVIN, 'chat:update-room', { coHost: [] }],
  [AMIR, 'chat:update-room', { allowComments: false }],
])('refuses %s the event %s', (phone, event, fields) => {
  expect(() => enter(phone).act(event, fields)).toThrow(/Only/)
})

it('invites whoever has the app open, once', async () => {
  const address = `${lab.config.apiBaseUrl}/notifications`
  // Listening here is what makes Amir someone to invite.
  const { take } = deviceOf(lab, AMIR).listen(['notification:message'], address)
  // Far longer than the staff delay of 8 seconds, so a second invitation would have had time to
  // arrive.
  await clock.advance(60_000)
  expect(take()).toMatchObject([{ conversationId: SEEDED_ROOM, conversationType: 'room' }])
})
