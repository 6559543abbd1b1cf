/*
 * Runs the notifications socket against a lab server on a fake clock, so that waits of many
 * seconds pass at once and in a fixed order. Each test gets a new clock, lab, page and socket,
 * with MARYAM signed in. The states that the socket reports are collected in one array, which the
 * tests compare as a whole: an extra or missing change of state fails them as well.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { MARYAM } from '../../../services/testing/people.ts'
import { createNotificationsSocket, type NotificationsSocket } from './notifications-socket.ts'
import { createLabPage } from './testing/lab-page.ts'

let clock: FakeClock
let lab: Lab
let world: ReturnType<typeof createLabPage>
let socket: NotificationsSocket
let token: string
let states: [string, object?][]

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
  world = createLabPage(lab, clock)
  socket = createNotificationsSocket(world.page, lab.config.apiBaseUrl)
  token = world.signIn(MARYAM)
  states = []
  // An entry without a detail has one element only, so that it equals ['connected'] in the
  // expectations.
  socket.onStateChange((state, detail) => states.push(detail ? [state, detail] : [state]))
})

afterEach(() => lab.close())

async function connect() {
  socket.connect(token)
  await clock.settle()
  // splice(0) empties the array while checking it, so what a test expects later starts after the
  // first connection.
  expect(states.splice(0)).toEqual([['connecting'], ['connected']])
}

it('tells how it comes back', async () => {
  await connect()
  lab.driver.restart(5000)
  await clock.advance(10_000)
  expect(states).toEqual([
    ['reconnecting', { reason: 'transport close' }],
    ['connected', { attempt: 2 }],
  ])
  expect(world.logged()).toContain('Reconnected after 2 attempt(s)')
})

it('comes back after the server has closed the connection', async () => {
  await connect()
  lab.sockets.cut(undefined, 'ended')
  await clock.advance(2000)
  expect(states).toEqual([
    ['disconnected', { reason: 'io server disconnect' }],
    ['reconnecting', { attempt: 1 }],
    ['connected', { attempt: 1 }],
  ])
})

it.each([
  ['keeps a connection with a heartbeat', true, []],
  ['replaces one that has been silent for long', false, ['disconnected', 'connected']],
])('%s when the page is back', async (_what, isHeard, expected) => {
  // Has to come before connect(), so that the connection is without pings from its start.
  if (!isHeard) world.losePings()
  await connect()
  await clock.advance(46_000)
  world.signal('visible')
  await clock.settle()
  expect(states.map(([state]) => state)).toEqual(expected)
})

it('relies on no connection that may have ended while the device slept', async () => {
  expect(socket.hearsNow()).toBe(false)
  world.losePings()
  await connect()
  expect(socket.hearsNow()).toBe(true)
  // After 46 seconds without a ping the first hearsNow() answers false and also starts the
  // replacement; settle() lets that finish, which is why the second answers true.
  await clock.advance(46_000)
  expect(socket.hearsNow()).toBe(false)
  await clock.settle()
  expect(socket.hearsNow()).toBe(true)
})

it('is connected again after a gap in the network that the connection survived', async () => {
  await connect()
  world.signal('offline')
  expect(socket.getState()).toBe('reconnecting')
  world.signal('online')
  // No time passes between the two signals: the old connection is still there, so "connected"
  // follows at once without a new attempt.
  expect(states).toEqual([['reconnecting', { reason: 'network_offline' }], ['connected']])
})

it('leaves the network alone while nobody wants a connection', async () => {
  await connect()
  socket.disconnect()
  for (const signal of ['offline', 'online', 'visible'] as const) world.signal(signal)
  await clock.advance(60_000)
  expect(states).toEqual([['disconnected', { reason: 'explicit' }]])
})

it('keeps listeners through every connection, and tells them once the state has changed', async () => {
  const seen: string[] = []
  const remove = socket.onEvent('connect', () => seen.push(socket.getState()))
  await connect()
  socket.disconnect()
  socket.connect(token)
  await clock.settle()
  expect(seen).toEqual(['connected', 'connected'])
  remove()
  lab.sockets.cut()
  await clock.advance(2000)
  expect(socket.isConnected()).toBe(true)
  expect(seen).toHaveLength(2)
})

it('answers null when there is no answer in time, and at once without a connection', async () => {
  const ask = (event = 'presence:subscribe') => socket.emitWithAck(event, { userId: 'nobody' })
  // The clock is not advanced here, so this would hang if the null came from the time-out.
  expect(await ask()).toBeNull()
  await connect()
  expect(await ask()).not.toBeNull()

  lab.driver.fault({ event: 'presence:subscribe', delay: 7000 })
  const answered = vi.fn()
  void ask().then(answered)
  await clock.advance(5999)
  expect(answered).not.toHaveBeenCalled()
  // The clock now stands at 7999 ms: the limit of 6000 and the late answer at 7000 are both past,
  // and the promise has still given only the null.
  await clock.advance(2000)
  expect(answered.mock.calls).toEqual([[null]])
})
