/** Keeps only what cannot go stale, so that the app starts without a network. */

import { takeWishForNewestPage } from '#lib/newest-page.ts'

const CACHE_PREFIX = 'quorel-offline-'
/** Count the version up when these rules or the files of the typeface change. */
const OFFLINE_CACHE = `${CACHE_PREFIX}v6`
const OFFLINE_URL = '/offline.html'
/** The key of the last good page, whichever address it came from. */
const SHELL_URL = '/index.html'
const PRECACHE_URLS = [OFFLINE_URL, '/fonts/vazirmatn-arabic.woff2', '/fonts/vazirmatn-latin.woff2']
/** Room for every file of a few builds. */
const MOST_BUILD_FILES = 1000
/** How long the network may be silent before a client that is kept here starts without it. */
const PATIENCE_MS = 3000
/** The same after "Update". No call of the client waits for longer, so a slower network is of no use. */
const UPDATE_PATIENCE_MS = 20_000

interface Fetching {
  request: Request
  waitUntil(work: Promise<unknown>): void
}

/** Under "/api/" stand pages of the services, such as the way to a payment. */
export const isAppNavigation = ({ origin, pathname }: URL) =>
  origin === location.origin && !pathname.startsWith('/api/')

const isImmutableAsset = ({ origin, pathname }: URL) =>
  origin === location.origin && /^\/(assets|fonts)\//.test(pathname)

const isShellResponse = ({ ok, headers }: Response) =>
  ok && Boolean(headers.get('Content-Type')?.includes('text/html'))

/**
 * At a first visit the page has just fetched the typeface, and nobody should pay for it twice. Later
 * the browser's copy may be older than this worker.
 */
export async function precache(isFirstVisit: boolean): Promise<void> {
  const cache = isFirstVisit ? 'force-cache' : 'no-cache'
  const requests = PRECACHE_URLS.map((path) => new Request(location.origin + path, { cache }))
  await (await caches.open(OFFLINE_CACHE)).addAll(requests)
}

export async function dropOlderCaches(): Promise<void> {
  for (const name of await caches.keys()) {
    if (name.startsWith(CACHE_PREFIX) && name !== OFFLINE_CACHE) await caches.delete(name)
  }
}

// A device whose storage is full or broken must still load the app from the network.
const kept = (key: Request | string) =>
  caches.match(key, { cacheName: OFFLINE_CACHE, ignoreVary: true }).catch(() => undefined)

function keep(event: Fetching, key: Request | string, response: Response): void {
  const copy = response.clone()
  const storing = caches.open(OFFLINE_CACHE).then((cache) => cache.put(key, copy))
  event.waitUntil(storing.catch(() => {}))
}

/** The oldest files, where there are too many: a cache lists them in the order in which they came. */
async function surplusBuildFiles(): Promise<Request[]> {
  const files = await (await caches.open(OFFLINE_CACHE)).keys()
  return files
    .filter(({ url }) => new URL(url).pathname.startsWith('/assets/'))
    .slice(0, -MOST_BUILD_FILES)
}

async function drop(files: Request[]): Promise<void> {
  const cache = await caches.open(OFFLINE_CACHE)
  await Promise.all(files.map((file) => cache.delete(file)))
}

/** Many servers answer a missing file with the page. Kept as a script, it would break the app for good. */
const isBuildFile = (response: Response) => response.ok && !isShellResponse(response)

/** None where a server says with a page of its own that it is being mended. */
const startFilesOf = async (page: Response) =>
  [...(await page.text()).matchAll(/"(\/assets\/[^"]+)"/g)].map(([, path = '']) => path)

/** A page takes the last one's place only beside the files that it starts with, or it would stay white. */
async function keepPage(page: Response, startFiles: string[]): Promise<void> {
  const cache = await caches.open(OFFLINE_CACHE)
  await Promise.all(
    startFiles.map(async (path) => {
      if (await kept(path)) return
      const file = await fetch(path)
      if (!isBuildFile(file)) throw new Error(`${path} is missing`)
      await cache.put(path, file)
    }),
  )
  await cache.put(SHELL_URL, page)
}

async function newestPage(event: Fetching, { pathname }: URL): Promise<Response> {
  const surplus = surplusBuildFiles().catch(() => [])
  const response = await fetch(event.request)
  if (!isShellResponse(response) || pathname === OFFLINE_URL) return response
  const startFiles = await startFilesOf(response.clone())
  if (startFiles.length === 0) return response
  // Before the page asks for its files, so that it fetches again those that it still needs.
  await drop(await surplus).catch(() => {})
  event.waitUntil(keepPage(response.clone(), startFiles).catch(() => {}))
  return response
}

/** A Wi-Fi that leads nowhere gives no answer for minutes. Whoever can start without one waits for seconds. */
async function inTime(
  event: Fetching,
  answer: Promise<Response>,
  patienceMs = PATIENCE_MS,
): Promise<Response> {
  // What comes too late for this start is kept for the next one.
  event.waitUntil(answer.catch(() => {}))
  if (!(await kept(SHELL_URL))) return answer
  return new Promise((resolve, reject) => {
    const timer = setTimeout(reject, patienceMs, new Error('The network is silent'))
    answer.then(resolve, reject).finally(() => clearTimeout(timer))
  })
}

async function page(event: Fetching, address: URL): Promise<Response> {
  try {
    const patienceMs = (await takeWishForNewestPage()) ? UPDATE_PATIENCE_MS : PATIENCE_MS
    return await inTime(event, newestPage(event, address), patienceMs)
  } catch {
    return (
      (await kept(SHELL_URL)) ??
      (await kept(OFFLINE_URL)) ??
      new Response('Offline', { status: 503, headers: { 'Content-Type': 'text/plain' } })
    )
  }
}

async function asset(event: Fetching): Promise<Response> {
  const copy = await kept(event.request)
  if (copy) return copy
  const response = await fetch(event.request)
  if (isBuildFile(response)) keep(event, event.request, response)
  return response
}

/** Null leaves the request to the browser. It runs for every request, so the address alone decides. */
export function answerFor(event: Fetching): Promise<Response> | null {
  const { method, mode, url } = event.request
  if (method !== 'GET') return null
  const address = new URL(url)
  if (mode === 'navigate') return isAppNavigation(address) ? page(event, address) : null
  if (isImmutableAsset(address)) return asset(event)
  // No copy is kept here: the page has one of its own, and takes it when this fails.
  const isConfig = address.href === `${location.origin}/config.js`
  return isConfig ? inTime(event, fetch(event.request)) : null
}
