import { readFileSync } from 'node:fs'
import { readFile } from 'node:fs/promises'
import { extname, join, normalize } from 'node:path'
import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { decoded } from './router.ts'

const CONTENT_TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.png': 'image/png',
  '.woff2': 'font/woff2',
  '.txt': 'text/plain; charset=utf-8',
}

/** A last part with an ending names a file; everything else is an address of the client's screens. */
export const isFile = (path: string) => /\.[a-z0-9]{1,11}$/i.test(path)

export function configScript(config: object): Response {
  return new Response(`window.__QUOREL__ = ${JSON.stringify(config, null, 2)}\n`, {
    headers: { 'Content-Type': CONTENT_TYPES['.js'] ?? '', 'Cache-Control': 'no-store' },
  })
}

const compress = promisify(gzip)
/** What never changes is compressed once. */
const compressed = new Map<string, Promise<Buffer>>()

/** A file of the built client, as a public web server would send it, or null when there is none. */
export async function builtFile(
  folder: string,
  path: string,
  acceptsGzip: boolean,
): Promise<Response | null> {
  const file = isFile(path) ? normalize(decoded(path)) : '/index.html'
  try {
    const place = join(folder, file)
    const content = await readFile(place)
    const type = CONTENT_TYPES[extname(file)] ?? 'application/octet-stream'
    // Only files with a hash in their name never change.
    const lasting = file.startsWith('/assets/')
    const headers = {
      'Content-Type': type,
      'Cache-Control': lasting ? 'public, max-age=31536000, immutable' : 'no-cache',
    }
    if (!lasting || !acceptsGzip || !type.startsWith('text/')) {
      return new Response(content, { headers })
    }
    const known = compressed.get(place) ?? compress(content)
    compressed.set(place, known)
    return new Response(new Uint8Array(await known), {
      headers: { ...headers, 'Content-Encoding': 'gzip', Vary: 'Accept-Encoding' },
    })
  } catch {
    return null
  }
}

const [, PUBLIC_POLICY = ''] =
  /"(default-src [^"]+)"/.exec(
    readFileSync(join(import.meta.dirname, '../../README.md'), 'utf8'),
  ) ?? []

/**
 * The content policy that the README has a web server send, with the services of this machine: they lie
 * on one port, under any of its names. So a journey fails where the client needs more than it allows.
 */
export function contentPolicy(servicesOrigin: string): string {
  const host = `*:${new URL(servicesOrigin).port}`
  return PUBLIC_POLICY.replaceAll(
    'https://*.example.org',
    `http://${host} https://*.quorel.example`,
  )
    .replace('wss://*.example.org', `ws://${host}`)
    .replace('img-src', `img-src http://${host}`)
}
