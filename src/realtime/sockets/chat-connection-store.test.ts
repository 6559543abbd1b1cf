/*
 * Drives the connection store through moves, refusals, time-outs and releases, using the real
 * conversation socket against a lab. Tests ask for conversations through the store, advance the
 * fake clock past the lookup and the pause, then compare the visible state and the list of sockets
 * opened. The variables below are rebuilt before each test, and a test changes the lookups before
 * it asks for the move they affect.
 */
import '#core/language/page-texts.ts'
import { afterEach, beforeAll, beforeEach, describe, expect, it } from 'vitest'
import { HttpError } from '#core/http/http-client.ts'
import { setLanguage } from '#core/language/language.ts'
import { createLab, type Lab } from '../../../services/lab.ts'
import { createFakeClock, type FakeClock } from '../../../services/testing/fake-clock.ts'
import { MARYAM } from '../../../services/testing/people.ts'
import { createChatConnectionStore } from './chat-connection-store.ts'
import { createConversationSocket } from './conversation-socket.ts'
import type { SocketLike } from './socket-like.ts'
import { createLabPage } from './testing/lab-page.ts'

/** Lookups are answered at once here; the rest of a move is this pause. */
const MOVE_MS = 2000

let clock: FakeClock
let lab: Lab
let world: ReturnType<typeof createLabPage>
let store: ReturnType<typeof createChatConnectionStore>
let token: string
/** What a lookup does other than answer at once. */
let lookups: Record<string, () => Promise<{ url?: string }>>
/** The conversations that sockets were opened for. */
let opened: string[]
let sockets: SocketLike[]

// Error texts are compared word for word, so the language is fixed.
beforeAll(() => setLanguage('en', { store: false }))

beforeEach(() => {
  clock = createFakeClock()
  lab = createLab({ clock })
  world = createLabPage(lab, clock)
  token = world.signIn(MARYAM)
  lookups = {}
  opened = []
  sockets = []
  // The loader is replaced to note each socket on its way to the lab. This shows connections that
  // the state alone would hide, such as one opened for a request already given up.
  world.page.loadSocketClient = async () => (address, options) => {
    opened.push(String(options.auth.conversationId))
    const socket = lab.connect(address, options)
    sockets.push(socket)
    return socket
  }
  const { apiBaseUrl } = lab.config
  // A conversation without an entry in the lookups gets an empty answer at once, which leaves the
  // pause as the only delay.
  store = createChatConnectionStore(
    world.page,
    createConversationSocket(world.page, { apiBaseUrl, isSecurePage: false }),
    { getSfuEndpoint: async (conversationId) => lookups[conversationId]?.() ?? {} },
    apiBaseUrl,
  )
})

afterEach(() => lab.close())

const state = () => store.useChatConnectionStore.getState()
const shown = () => [state().connectionState, state().activeConversationId, state().error]

/**
 * The default owner is the name that tests later pass to release; a different one stands for a
 * second screen in the same room.
 */
function go(conversationId: string, ownerId = `screen of ${conversationId}`) {
  state().switchConversation({
    token,
    conversationId,
    chatType: 'room',
    participants: ['me'],
    ownerId,
  })
}

async function arrive(conversationId: string) {
  go(conversationId)
  await clock.advance(MOVE_MS)
  expect(shown()).toEqual(['connected', conversationId, null])
}

const refusal = (status: number) => async () => {
  throw new HttpError('Refused', { status, data: undefined })
}
const never = () => new Promise<never>(() => {})

describe('moving', () => {
  // The first request starts moving at once and is completed; the second is replaced in the queue
  // by the third. Two moves of 2000 ms each therefore reach 'c' without opening 'b'.
  it('follows only the latest of the requests that came meanwhile', async () => {
    go('a')
    go('b')
    go('c')
    await clock.advance(2 * MOVE_MS)
    expect(opened).toEqual(['a', 'c'])
    expect(shown()).toEqual(['connected', 'c', null])
  })

  it('goes back to where it came from, and shows no connection on the way', async () => {
    await arrive('a')
    go('b')
    await clock.advance(500)
    // The old connection must not show through here, or a screen waiting for 'b' would take it for
    // its own.
    expect(shown()).toEqual(['connecting', 'b', null])
    go('a')
    await clock.advance(2 * MOVE_MS)
    expect(shown()).toEqual(['connected', 'a', null])
    expect(opened).toEqual(['a', 'b', 'a'])
  })

  // Asking again for the conversation already being reached clears the queue, so 'b' is dropped
  // although it was asked for in between.
  it('stays where it goes when that is asked for again', async () => {
    go('a')
    go('b')
    go('a')
    await clock.advance(3 * MOVE_MS)
    expect(opened).toEqual(['a'])
  })

  it.each([
    ['has no answer', never, 8000],
    ['fails', refusal(500), 0],
  ])('takes the default server when the lookup %s', async (_what, lookup, delay) => {
    lookups.a = lookup
    go('a')
    // An unanswered lookup is abandoned after 8000 ms and the pause adds 2000, so nothing opens at
    // 9999 ms and the socket opens at 10,000.
    await clock.advance(delay + MOVE_MS - 1)
    expect(opened).toEqual([])
    await clock.advance(1)
    expect(shown()).toEqual(['connected', 'a', null])
  })

  it.each([
    [403, 'You do not have access to this conversation.'],
    [404, 'Conversation not found or has been deleted.'],
  ])('tells of a refusal with %i, then serves who waits', async (status, text) => {
    await arrive('a')
    lookups.b = refusal(status)
    go('b')
    await clock.settle()
    expect(shown()).toEqual(['disconnected', 'b', text])
    // A refusal clears the owners but leaves 'b' as the active conversation, so its screen can
    // show the error.
    expect(store.getConversationOwnerId()).toBeNull()

    go('b')
    // 'b' is refused again, and giving up on it must start the queued 'c' rather than leave it
    // waiting.
    go('c')
    await clock.advance(MOVE_MS)
    expect(shown()).toEqual(['connected', 'c', null])
  })

  it.each([
    [6000, ['connected', 'a', null]],
    [
      20_000,
      ['disconnected', 'a', 'Connection timed out. Please check your network and try again.'],
    ],
  ])('waits 15 s for a server that is away for %i ms', async (downMs, expected) => {
    lookups.a = async () => {
      // The outage starts with the lookup and lasts through the pause, so the server is away for
      // exactly downMs once connecting begins. With 20,000 the limit strikes at 17,000 ms, before
      // the return at 22,000, and the socket must then stay closed.
      lab.driver.restart(MOVE_MS + downMs)
      return {}
    }
    go('a')
    await clock.advance(MOVE_MS + 60_000)
    expect(shown()).toEqual(expected)
  })

  it('never goes where the person is blocked', async () => {
    state().markConversationBlocked('a')
    go('a')
    // The direct way in skips the queue, so it needs its own check of the block.
    state().connect(token, 'a', 'room', [])
    await clock.advance(2 * MOVE_MS)
    expect(opened).toEqual([])
  })

  it('gives way to a direct connection, and can move again afterwards', async () => {
    go('a')
    // Connecting directly outdates the move to 'a': when its pause would have ended, it finds a
    // newer epoch and opens nothing.
    state().connect(token, 'b', 'room', ['me'])
    await clock.advance(MOVE_MS)
    expect(shown()).toEqual(['connected', 'b', null])
    await arrive('c')
    expect(opened).toEqual(['b', 'c'])
  })
})

describe('leaving', () => {
  it.each([
    ['during the lookup', 100],
    ['during the pause', 4000],
    ['while it connects', 5500],
    ['once it is connected', 9000],
  ])('closes the socket %s', async (_when, leftAfter) => {
    // The lookup ends at 3000 ms, the pause at 5000 and the delayed connection at 6000, so the
    // four times in the table fall one into each stage.
    lookups.a = () => new Promise((resolve) => clock.setTimeout(() => resolve({}), 3000))
    lab.driver.fault({ event: 'connect', delay: 1000 })
    go('a')
    await clock.advance(leftAfter)
    state().release('screen of a')
    // A long wait gives a leftover timer or reconnection the chance to show itself.
    await clock.advance(60_000)
    expect(shown()).toEqual(['disconnected', null, null])
    expect(sockets.some(({ connected }) => connected)).toBe(false)
    expect(store.getConversationOwnerId()).toBeNull()
  })

  it('starts the next room at once', async () => {
    lookups.a = never
    go('a')
    await clock.advance(1000)
    go('b')
    // Releasing the last owner abandons the endless lookup and starts 'b' immediately, without
    // waiting for the lookup's time limit.
    state().release('screen of a')
    await clock.advance(MOVE_MS)
    expect(shown()).toEqual(['connected', 'b', null])
    // A second release by the same owner finds nothing to remove and must not close the next
    // room's socket.
    state().release('screen of a')
    expect(state().isConnected).toBe(true)
    state().release('screen of b')
    expect(shown()).toEqual(['disconnected', null, null])
  })

  it('keeps the socket while another screen is in the same room', async () => {
    go('a', 'first')
    await clock.advance(MOVE_MS)
    go('a', 'second')
    expect(store.getConversationOwnerId()).toBe('second')
    state().release('first')
    expect(state().isConnected).toBe(true)
    go('a', 'third')
    state().release('third')
    // Owners are kept in the order of their requests, so when the latest leaves, the one before it
    // counts again.
    expect(store.getConversationOwnerId()).toBe('second')
    state().release('second')
    expect(state().isConnected).toBe(false)
    expect(opened).toEqual(['a'])
  })

  it('can still release a socket that the server has closed', async () => {
    await arrive('a')
    // The server's closing changes the state but keeps the owner, so release still has something
    // to end. Otherwise the 'online' signal could bring back a socket that nobody wants.
    lab.sockets.cut(undefined, 'ended')
    await clock.settle()
    expect(shown()).toEqual(['disconnected', 'a', 'Disconnected: closed by the server'])
    state().release('screen of a')
    world.signal('online')
    await clock.advance(60_000)
    expect(shown()).toEqual(['disconnected', null, null])
  })

  it('ends every move at the sign-out', async () => {
    go('a')
    go('b')
    await clock.advance(MOVE_MS / 2)
    // At 1000 ms 'a' is still in its pause and 'b' is queued; both must be forgotten.
    state().disconnect()
    await clock.advance(60_000)
    expect(opened).toEqual([])
    expect(shown()).toEqual(['disconnected', null, null])
  })
})
