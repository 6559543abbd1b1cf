import '#core/language/page-texts.ts'
import { afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { setLanguage } from '#core/language/language.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { AMIR, MARYAM } from '../../../services/testing/people.ts'
import { type ConversationSocket, createConversationSocket } from './conversation-socket.ts'
import { createLabPage } from './testing/lab-page.ts'

let clock: FakeClock
let lab: Lab
let world: ReturnType<typeof createLabPage>
let socket: ConversationSocket
let states: unknown[]

beforeAll(() => setLanguage('en', { store: false }))

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
  world = createLabPage(lab, clock)
  const { apiBaseUrl } = lab.config
  socket = createConversationSocket(world.page, { apiBaseUrl, isSecurePage: false })
  states = []
  socket.onStateChange((state, detail) => states.push(detail?.reason ?? state))
})

afterEach(() => lab.close())

async function connect() {
  const token = world.signIn(MARYAM)
  socket.connect({ token, chatType: 'room', participants: ['me'], conversationId: 'r1' })
  await clock.settle()
  expect(states.splice(0)).toEqual(['connecting', 'connected'])
}

it.each([
  ['leaves a connection with a heartbeat alone', true, []],
  ['opens a silent connection anew', false, ['io client disconnect', 'connected']],
])('%s', async (_what, isHeard, expected) => {
  if (!isHeard) world.losePings()
  await connect()
  await clock.advance(46_000)
  expect(states).toEqual(expected)
})

it('stays away when the server has closed it, until the page gives a reason', async () => {
  await connect()
  lab.sockets.cut(undefined, 'ended')
  await clock.advance(60_000)
  socket.updateAuthToken('new')
  await clock.advance(60_000)
  expect(states).toEqual(['io server disconnect'])
  socket.updateAuthToken(world.tab.state().token ?? '')
  world.signal('visible')
  await clock.advance(500)
  expect(states).toEqual(['io server disconnect', 'connected'])
})

it('follows a redirect with the token of today', async () => {
  expect(socket.reconnectToEndpoint(lab.config.apiBaseUrl)).toBe(false)
  await connect()
  const newToken = await world.tab.refreshAccessToken()
  socket.updateAuthToken(newToken)
  expect(socket.reconnectToEndpoint(lab.config.apiBaseUrl)).toBe(true)
  await clock.settle()
  expect(states).toEqual(['connecting', 'connected'])
  expect(socket.getSocket()?.auth).toMatchObject({ token: newToken, conversationId: 'r1' })
  socket.disconnect()
  expect(socket.reconnectToEndpoint(lab.config.apiBaseUrl)).toBe(false)
})

it('drops what is sent without a connection', async () => {
  socket.emit('room:join', {})
  expect(world.logged()).toEqual(['Cannot emit room:join — socket not connected'])
})

describe('creating a room', () => {
  const uid = (phone: string) => lab.driver.person(phone).uid
  const create = () =>
    socket.createRoom({ title: 'Evening', participants: [uid(AMIR), uid(MARYAM)] })

  it.each([
    ['over the connection that stands', true],
    ['over one of its own', false],
  ])('%s', async (_how, isConnected) => {
    if (isConnected) await connect()
    else world.signIn(MARYAM)
    const opened = vi.spyOn(lab, 'connect')
    const created = vi.fn()
    void create().then(created)
    await clock.settle()
    expect(created).toHaveBeenCalledWith({ conversationId: expect.any(String) })
    expect(opened.mock.calls.map(([, options]) => options?.auth)).toEqual(
      isConnected
        ? []
        : [expect.objectContaining({ chatType: 'room', participants: [uid(MARYAM), uid(AMIR)] })],
    )
    await clock.advance(300)
    expect(opened.mock.results.map(({ value }) => value.connected)).toEqual(
      isConnected ? [] : [false],
    )
    expect(lab.complaints).toEqual([])
  })

  it('needs somebody who is signed in', async () => {
    await expect(create()).rejects.toThrow('Missing auth token')
  })

  it.each([
    ['there is no connection', 'connect', 5000, 'Socket connection timeout'],
    ['there is no answer', 'chat:create-room', 15_000, 'Timed out waiting for chat:room-created'],
  ])('fails when %s in time', async (_what, event, patience, message) => {
    world.signIn(MARYAM)
    lab.driver.fault({ event, lose: 'request', times: 99 })
    const outcome = vi.fn()
    void create().catch(outcome)
    await clock.advance(patience - 1)
    expect(outcome).not.toHaveBeenCalled()
    await clock.advance(1)
    expect(outcome).toHaveBeenCalledWith(new Error(message))
  })
})
