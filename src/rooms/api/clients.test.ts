/*
 * Checks how the clients for rooms and events build their paths and bodies, and how they read
 * full, sparse and refused answers. No request leaves the process: the global `fetch` is replaced,
 * in most cases through `answering`, and put back after each test. What `answering` returns tells
 * the path and body of the latest request.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { eventsApi } from './events-api.ts'
import { roomsApi } from './rooms-api.ts'

function answering(body: unknown, status = 200) {
  // Makes a new Response for each call, because a body can be read only once and some tests ask
  // twice.
  const fetch = vi.fn(async (_url: string, _request: RequestInit) =>
    Response.json(body, { status }),
  )
  vi.stubGlobal('fetch', fetch)
  return () => {
    // Looks at the calls when it is run, not when it is made. Before the first request both values
    // are undefined.
    const [url, request] = fetch.mock.lastCall ?? []
    return [url?.split('/chat-v2')[1], request?.body]
  }
}

afterEach(() => void vi.unstubAllGlobals())

test('the directory leaves out rooms that only host an event; invitations keep them', async () => {
  answering({
    rooms: [
      { roomId: 'a', visibility: 'private', priceToman: 10.9 },
      { roomId: 'b', visibility: 'event' },
      { title: 'without an id' },
    ],
  })
  // Matching an array checks its length too, so "b" and the room without an id must both be gone.
  // The price of 10.9 loses its fraction.
  expect(await roomsApi.list()).toMatchObject([{ roomId: 'a', visibility: 'paid', priceToman: 10 }])
  // Three rooms less the one without an id.
  expect(await roomsApi.invitations()).toHaveLength(2)
})

test('an answer without its list is a failed read', async () => {
  answering({})
  // An empty list here would pass for a person without rooms.
  await expect(roomsApi.list()).rejects.toThrow()
  await expect(roomsApi.events('r')).rejects.toThrow()
})

test('an empty answer is a yes', async () => {
  // Not through `answering`: a Response with status 204 must have no body, and `Response.json`
  // gives it one.
  vi.stubGlobal('fetch', async () => new Response(null, { status: 204 }))
  expect((await eventsApi.register('e')).registered).toBe(true)
})

test('an answer that says nothing is no room without a name, and lifts no ban', async () => {
  answering({ ok: true })
  await expect(roomsApi.preview('r')).rejects.toThrow()
  answering(null)
  await expect(roomsApi.me('r')).rejects.toThrow()
})

test('an id is one segment, and what is absent is not sent', async () => {
  const last = answering({ comments: [] })
  await roomsApi.eventComments('a/b?', 'e')
  // The slash and the question mark are escaped, so they can't start a new segment or a query.
  expect(last()).toEqual(['/rooms/a%2Fb%3F/events/e/comments', undefined])
  await roomsApi.postEventComment('r', 'e', 'Hello')
  expect(last()[1]).toBe('{"text":"Hello"}')
  await roomsApi.eventShareStop('r', 'e')
  expect(last()).toEqual(['/rooms/r/events/e/controls/share/stop', '{}'])
  // Escaping leaves dots as they are, and a URL would resolve ".." to the parent path, so it has
  // to be refused.
  await expect(roomsApi.leave('..')).rejects.toThrow(RangeError)
})

// The presence of either field decides, even with null or 0 in it.
test.each([
  [{}, false],
  [{ raisedHands: null }, true],
  [{ raisedHandCount: 0 }, true],
])('the roster %j is one for staff: %s', async (roster, isStaff) => {
  answering(roster)
  expect((await roomsApi.eventRoster('r', 'e')).isStaff).toBe(isStaff)
})

// The list may come bare, as `items` or as `events`; of two cursors `nextCursor` wins.
test.each([
  [[{ eventId: 'e' }], null],
  [{ items: [{ eventId: 'e' }], cursor: 'c' }, 'c'],
  [{ events: [{ eventId: 'e' }], nextCursor: 'n', cursor: 'c' }, 'n'],
])('reads the page of events %j', async (body, nextCursor) => {
  answering(body)
  expect(await eventsApi.list()).toMatchObject({ events: [{ eventId: 'e' }], nextCursor })
})

// An explicit `registered` wins over the status, and without both the answer is a yes.
test.each([
  [{}, true],
  [{ registration: { status: 'registered' } }, true],
  [{ registration: { status: 'held' } }, false],
  [{ registered: false, registration: { status: 'registered' } }, false],
])('%j means registered: %s', async (body, registered) => {
  answering(body)
  expect((await eventsApi.register('e')).registered).toBe(registered)
})

test('a share card that cannot be had is none', async () => {
  answering({ code: 'ROOM_NOT_FOUND' }, 404)
  expect(await roomsApi.shareCard('r')).toBeNull()
  expect(await eventsApi.shareCard('..')).toBeNull()
})
