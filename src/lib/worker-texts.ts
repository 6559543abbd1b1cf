/**
 * What the services write in English, in the person's language. The page leaves it for the service worker, which
 * shows notifications while no page is open, and is fetched by people who never need a word of it.
 */
const CACHE = 'quorel-texts'
const KEY = '/texts'

export async function leaveTexts(texts: Readonly<Record<string, string>>): Promise<void> {
  await (await caches.open(CACHE)).put(KEY, new Response(JSON.stringify(texts)))
}

/** None before a page has left them. */
export async function textsLeft(): Promise<Record<string, string>> {
  return (await (await caches.match(KEY, { cacheName: CACHE }))?.json()) ?? {}
}
