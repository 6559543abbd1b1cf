import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { MARYAM } from '../../../services/testing/people.ts'
import { type ChatV2Socket, createChatV2Socket } from './chat-v2-socket.ts'
import { createLabPage } from './testing/lab-page.ts'

const MINUTE = 60_000

let clock: FakeClock
let lab: Lab
let world: ReturnType<typeof createLabPage>
let socket: ChatV2Socket
let token: string
let states: string[]

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
  world = createLabPage(lab, clock)
  socket = createChatV2Socket(world.page, `${lab.config.apiBaseUrl}/chat-v2`)
  token = world.signIn(MARYAM)
  states = []
  socket.onStateChange((state) => states.push(state))
})

afterEach(() => lab.close())

async function connect() {
  socket.connect(token)
  await clock.settle()
  expect(socket.getState()).toBe('connected')
  states = []
}

describe('comes back', () => {
  it('after a server restart, within one longest delay', async () => {
    await connect()
    lab.driver.restart(5 * MINUTE)
    await clock.advance(5 * MINUTE)
    expect(states).toEqual(['disconnected'])
    await clock.advance(30_000)
    expect(states).toEqual(['disconnected', 'connected'])
  })

  it('after the server has closed the connection, more slowly each time it does so', async () => {
    await connect()
    const seconds: number[] = []
    for (let time = 0; time < 4; time++) {
      lab.sockets.cut(undefined, 'ended')
      await clock.settle()
      const closedAt = clock.now()
      while (!socket.isConnected()) await clock.advance(1000)
      seconds.push((clock.now() - closedAt) / 1000)
    }
    expect(seconds).toEqual([1, 2, 4, 8])
  })

  it('with a new token whenever the old one is refused', async () => {
    await connect()
    const refused = [token]
    for (let time = 0; time < 2; time++) {
      lab.driver.expireAccessTokens()
      lab.sockets.cut()
      await clock.advance(1000)
      expect(socket.isConnected()).toBe(true)
      expect(socket.getSocket()?.auth).toEqual({ token: world.tab.state().token })
      expect(refused).not.toContain(world.tab.state().token)
      refused.push(world.tab.state().token ?? '')
    }
  })

  it('with a token that is revoked after refusals, renewing no faster than it retries', async () => {
    await connect()
    const { refreshAccessToken } = world.page.session
    const renew = vi.spyOn(world.page.session, 'refreshAccessToken')
    renew.mockImplementation(async () => {
      const renewed = await refreshAccessToken()
      // As the session hands every token to every socket.
      socket.updateAuthToken(renewed)
      return renewed
    })
    lab.driver.fault({ event: 'connect', answer: 'Not now', times: 10 })
    lab.sockets.cut()
    await clock.advance(MINUTE)
    expect(socket.isConnected()).toBe(false)
    expect(renew.mock.calls.length).toBeLessThan(5)
    lab.driver.expireAccessTokens()
    await clock.advance(2 * MINUTE)
    expect(socket.isConnected()).toBe(true)
  })

  it('when a handshake is never answered', async () => {
    lab.driver.fault({ event: 'connect', delay: new Promise(() => {}) })
    socket.connect(token)
    await clock.advance(9000)
    expect(socket.getState()).toBe('connecting')
    await clock.advance(2000)
    expect(socket.getState()).toBe('connected')
  })

  it.each([
    ['online', 0],
    ['visible', 500],
  ] as const)('at once when the page is %s again', async (signal, delay) => {
    await connect()
    lab.driver.restart(3 * MINUTE)
    await clock.advance(3 * MINUTE)
    world.signal(signal)
    await clock.advance(delay)
    expect(socket.isConnected()).toBe(true)
  })

  it('at once with a new token, but does not interrupt a live connection for one', async () => {
    await connect()
    const { id } = socket.getSocket() ?? {}
    const newToken = await world.tab.refreshAccessToken()
    socket.updateAuthToken(newToken)
    await clock.settle()
    expect(socket.getSocket()?.id).toBe(id)

    lab.driver.restart(3 * MINUTE)
    await clock.advance(3 * MINUTE)
    socket.updateAuthToken(await world.tab.refreshAccessToken())
    await clock.settle()
    expect(socket.isConnected()).toBe(true)
  })
})

describe('disconnect', () => {
  it.each([
    ['while the library loads', async () => {}],
    ['during the handshake', () => clock.advance(500)],
    ['while it waits for the next attempt', () => clock.advance(1500)],
  ])('ends it for good %s', async (_when, wait) => {
    lab.driver.fault({ event: 'connect', delay: 1000, answer: 'Not now' })
    lab.driver.fault({ event: 'connect', answer: 'Not now' })
    socket.connect(token)
    await wait()
    socket.disconnect()
    expect(socket.getState()).toBe('disconnected')
    world.signal('online')
    socket.updateAuthToken('other')
    await clock.advance(5 * MINUTE)
    expect(socket.getSocket()).toBeNull()
    expect(states).toEqual(['connecting', 'disconnected'])
  })

  it('forgets handlers, and takes nothing for the next person', async () => {
    await connect()
    const heard = vi.fn()
    socket.on('connect', heard)
    socket.disconnect()
    expect(socket.emit('chat:subscribe', { conversationId: 'a' })).toBe(false)
    expect(socket.pendingEmitCount()).toBe(0)

    const hearsAgain = vi.fn()
    socket.connect(token)
    socket.on('connect', hearsAgain)
    await clock.settle()
    expect(heard).not.toHaveBeenCalled()
    expect(hearsAgain).toHaveBeenCalledTimes(1)
  })
})

describe('the queue', () => {
  const ask = (answer: () => void) =>
    socket.emit('chat:subscribe', { conversationId: 'nowhere' }, answer)

  it.each([
    ['is sent with the first connection', 30_000, 1],
    ['forgets what is too old', 30_001, 0],
  ])('%s', async (_what, waited, answers) => {
    const answer = vi.fn()
    expect(ask(answer)).toBe(false)
    await clock.advance(waited)
    await connect()
    expect(answer).toHaveBeenCalledTimes(answers)
    expect(socket.pendingEmitCount()).toBe(0)
  })

  it('drops the oldest beyond a hundred', async () => {
    const answers = Array.from({ length: 101 }, () => vi.fn())
    for (const answer of answers) ask(answer)
    await connect()
    expect(answers.map((answer) => answer.mock.calls.length)).toEqual([0, ...Array(100).fill(1)])
  })
})

it('keeps handlers for every new connection, each once, until they are taken off', async () => {
  const heard = vi.fn()
  socket.on('connect', () => {
    throw new Error('A broken handler')
  })
  socket.on('connect', heard)
  const complain = vi.spyOn(console, 'error').mockImplementation(() => {})
  await connect()
  socket.connect(token)
  await clock.settle()
  expect(heard).toHaveBeenCalledTimes(2)
  socket.off('connect', heard)
  lab.sockets.cut()
  await clock.advance(1000)
  expect(socket.isConnected()).toBe(true)
  expect(heard).toHaveBeenCalledTimes(2)
  expect(complain).toHaveBeenCalledTimes(3)
  complain.mockRestore()
})
