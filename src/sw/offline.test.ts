import { beforeEach, expect, test, vi } from 'vitest'
import { wishForNewestPage } from '#lib/newest-page.ts'
import { answerFor, dropOlderCaches } from './offline.ts'

const ORIGIN = 'https://app.example'
vi.stubGlobal('location', { origin: ORIGIN })

const kept = new Map<string, Response>()
const keyOf = (key: Request | string) =>
  typeof key === 'string' ? key : key.url.replace(ORIGIN, '')

beforeEach(() => {
  kept.clear()
  const cache = {
    put: async (key: Request, copy: Response) => kept.set(keyOf(key), copy),
    keys: async () => [...kept.keys()].map((path) => ({ url: ORIGIN + path })),
    delete: async (key: Request) => kept.delete(keyOf(key)),
  }
  const names = new Set<string>()
  vi.stubGlobal('caches', {
    match: async (key: Request) => kept.get(keyOf(key))?.clone(),
    open: async (name: string) => names.add(name) && cache,
    delete: async (name: string) => names.delete(name),
  })
})

const PAGE = '<script src="/assets/a.js"></script>'

const served = (type: string, status = 200, text = 'fresh') =>
  new Response(text, { status, headers: { 'Content-Type': type } })

type Network = (path: string) => Response | Promise<Response>

const offline = () => Promise.reject(new TypeError('Failed to fetch'))

/** Asks the worker while the network gives these answers; without any the device is offline. */
async function ask(mode: string, path: string, network?: Response | Network, method = 'GET') {
  const answers = typeof network === 'function' ? network : () => network ?? offline()
  vi.stubGlobal('fetch', async (asked: Request | string) => answers(keyOf(asked)))
  const request = { method, mode, url: new URL(path, ORIGIN).href } as Request
  const work: Promise<unknown>[] = []
  const answer = await answerFor({ request, waitUntil: (more) => work.push(more) })
  await Promise.all(work)
  return answer
}

test.each([
  ['cors', '/index.html?fresh=1', 'GET'],
  ['no-cors', '/config.js?again', 'GET'],
  ['cors', '/api/familybot/me', 'GET'],
  ['cors', 'https://services.example/assets/photo.png', 'GET'],
  ['navigate', '/api/finance/pay', 'GET'],
  ['navigate', '/', 'POST'],
])('%s %s (%s) is left to the browser', async (mode, path, method) => {
  expect(await ask(mode, path, served('text/html'), method)).toBeNull()
})

test.each([
  ['navigate', '/chat/1', 'text/html; charset=utf-8', 200, []],
  ['navigate', '/chat/1', 'text/html', 404, []],
  ['navigate', '/config.js', 'text/javascript', 200, []],
  ['navigate', '/offline.html', 'text/html', 200, []],
  ['cors', '/assets/a.js', 'text/javascript', 200, ['/assets/a.js']],
  ['cors', '/assets/a.js', 'text/html', 200, []],
  ['cors', '/fonts/a.woff2', 'text/plain', 503, []],
])(
  '%s %s answered as %s %i is passed on, and kept as %j',
  async (mode, path, type, status, keys) => {
    const answer = await ask(mode, path, served(type, status))
    expect([answer?.status, await answer?.text()]).toEqual([status, 'fresh'])
    expect([...kept.keys()]).toEqual(keys)
  },
)

test.each([
  ['text/javascript', 200, 'new'],
  ['text/javascript', 503, 'fresh'],
  ['text/html', 200, 'fresh'],
])('a new page whose script comes as %s %i leaves the %s one', async (type, status, last) => {
  const page = '<script src="/assets/new.js"></script>'
  kept.set('/index.html', served('text/html'))
  const answer = await ask('navigate', '/', (path) =>
    path === '/' ? served('text/html', 200, page) : served(type, status),
  )
  expect(await answer?.text()).toBe(page)
  expect(await kept.get('/index.html')?.text()).toBe(last === 'new' ? page : last)
  expect([...kept.keys()]).toEqual(['/index.html', ...(last === 'new' ? ['/assets/new.js'] : [])])
})

test('a page is kept whichever address it came from, but none that is not the app', async () => {
  kept.set('/assets/a.js', served('text/javascript'))
  await ask('navigate', '/chat/1', served('text/html', 200, PAGE))
  await ask('navigate', '/', served('text/html', 200, 'Back in an hour'))
  expect(await kept.get('/index.html')?.text()).toBe(PAGE)
})

test('a silent network holds up only those who cannot start without it, and is still heard', async () => {
  vi.useFakeTimers()
  const arrivals: ((answer: Response) => void)[] = []
  const silent = () => new Promise<Response>((arrive) => arrivals.push(arrive))
  const outcomes = () => {
    const seen: unknown[] = []
    const note = (what: unknown) => seen.push(what)
    const text = (answer: Response | null) => answer?.text()
    for (const [mode, path] of [
      ['navigate', '/'],
      ['no-cors', '/config.js'],
    ] as const) {
      vi.stubGlobal('fetch', silent)
      const request = { method: 'GET', mode, url: ORIGIN + path } as Request
      answerFor({ request, waitUntil: () => {} })
        ?.then(text)
        .then(note, () => note('failed'))
    }
    return seen
  }
  const first = outcomes()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(first).toEqual([])

  kept.set('/assets/a.js', served('text/javascript'))
  kept.set('/index.html', served('text/html', 200, 'last'))
  const second = outcomes()
  await vi.advanceTimersByTimeAsync(5000)
  expect(second).toEqual(['failed', 'last'])

  await wishForNewestPage()
  const update = outcomes()
  await vi.advanceTimersByTimeAsync(15_000)
  expect(update).toEqual(['failed'])
  await vi.advanceTimersByTimeAsync(5000)
  expect(update).toEqual(['failed', 'last'])

  for (const arrive of arrivals) arrive(served('text/html', 200, PAGE))
  await vi.advanceTimersByTimeAsync(0)
  expect(first).toEqual([PAGE, PAGE])
  expect(await kept.get('/index.html')?.text()).toBe(PAGE)
  vi.useRealTimers()
})

test('the oldest files of builds make room, but only when the network brings them anew', async () => {
  const files = Array.from({ length: 1200 }, (_, index) => `/assets/${index}.js`)
  const lasting = ['/offline.html', '/fonts/a.woff2', '/index.html']
  for (const path of [...lasting, ...files]) kept.set(path, served('text/plain'))
  await ask('navigate', '/')
  await ask('navigate', '/', served('text/html', 200, 'Back in an hour'))
  expect(kept.size).toBe(1203)
  const page = '<script src="/assets/0.js"></script>'
  await ask('navigate', '/', (path) =>
    path === '/' ? served('text/html', 200, page) : served('text/javascript'),
  )
  expect([...kept.keys()]).toEqual([...lasting, ...files.slice(200), '/assets/0.js'])
})

test('broken storage costs nothing but the start without a network', async () => {
  const fail = () => Promise.reject(new Error('The disk is full'))
  vi.stubGlobal('caches', { match: fail, open: fail, delete: fail })
  expect((await ask('cors', '/assets/a.js', served('text/javascript')))?.status).toBe(200)
  expect((await ask('navigate', '/', served('text/html')))?.status).toBe(200)
  expect((await ask('navigate', '/'))?.status).toBe(503)
})

test('a new version drops its own older caches, and no others', async () => {
  const names = new Set(['quorel-offline-v5', 'quorel-offline-v6', 'other'])
  vi.stubGlobal('caches', { keys: async () => [...names], delete: names.delete.bind(names) })
  await dropOlderCaches()
  expect([...names]).toEqual(['quorel-offline-v6', 'other'])
})
