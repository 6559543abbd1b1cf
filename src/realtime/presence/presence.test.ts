/*
 * Follows one person's presence from another's page, with HTTP and sockets both served by a lab on
 * a fake clock. The first answer comes over HTTP, later ones through the notifications socket once
 * it connects. A fresh clock and lab for each test keep connections from leaking between them.
 */
import { afterEach, beforeEach, expect, it } from 'vitest'
import { createHttpClient } from '#core/http/http-client.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM, SARA } from '../../../services/testing/people.ts'
import { createNotificationsSocket } from '../sockets/notifications-socket.ts'
import { createLabPage } from '../sockets/testing/lab-page.ts'
import { createPresence, type Presence } from './presence.ts'

let clock: FakeClock
let lab: Lab

/** Somebody's page, joined to the notifications of the lab. */
function openPage(phone: string) {
  const { page, tab, signIn } = createLabPage(lab, clock)
  const { apiBaseUrl: apiBase } = lab.config
  const socket = createNotificationsSocket(page, apiBase)
  const token = signIn(phone)
  const http = createHttpClient(lab.fetch, tab, clock)
  return {
    socket,
    connect: () => socket.connect(token),
    follow: createPresence({ http, socket, apiBase }),
  }
}

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
})

afterEach(() => {
  // Checked after each test, so a complaint of the lab fails even a test whose own expectations
  // held.
  expect(lab.complaints).toEqual([])
  lab.close()
})

const uidOf = (phone: string) => lab.driver.person(phone).uid

it('tells how things are and what changes, through every new connection', async () => {
  const maryam = openPage(MARYAM)
  const told: Presence[] = []
  const stop = maryam.follow(uidOf(AMIR), (presence) => told.push(presence))
  await clock.settle()
  // No socket is connected yet, so this single entry is the HTTP answer.
  expect(told).toEqual([{ online: false, lastSeenAt: null }])

  maryam.connect()
  await clock.settle()
  const amir = openPage(AMIR)
  amir.connect()
  openPage(SARA).connect()
  await clock.settle()
  expect(told.at(-1)?.online).toBe(true)

  // Amir leaves while Maryam's socket is cut. The ten seconds let hers return and subscribe again,
  // without which she would hear neither this change nor his next arrival.
  lab.driver.cutSockets(MARYAM)
  amir.socket.disconnect()
  await clock.advance(10_000)
  expect(told.at(-1)).toEqual({ online: false, lastSeenAt: expect.any(String) })
  amir.connect()
  await clock.settle()
  expect(told.at(-1)?.online).toBe(true)

  stop()
  const count = told.length
  amir.socket.disconnect()
  await clock.settle()
  expect(told).toHaveLength(count)
})

it('drops an answer that arrives after the screen has gone', async () => {
  const told: Presence[] = []
  // The trailing call stops following at once, before the HTTP answer can arrive.
  openPage(MARYAM).follow(uidOf(AMIR), (presence) => told.push(presence))()
  await clock.settle()
  expect(told).toEqual([])
})
