// The two ways in which this machine serves the client: built, or renewed with every change.
import { createHash } from 'node:crypto'
import { existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs'
import type { RequestListener, Server } from 'node:http'
import { join } from 'node:path'
import { build, createServer, type InlineConfig, resolveConfig } from 'vite'
import { isFile } from '../services/ground/web.ts'

const root = join(import.meta.dirname, '..')
const BUILT = join(root, '.cache/client')
const STATE = join(BUILT, 'state.txt')

/** All that the build reads, but for its environment. */
const SOURCES = [
  'src',
  'public',
  'index.html',
  'package-lock.json',
  'package.json',
  'postcss.config.js',
  'scripts/build-sizes.ts',
  'scripts/bundle-version.ts',
  'tailwind.config.ts',
  'vite.config.ts',
]

function filesBelow(path: string): string[] {
  if (!statSync(join(root, path)).isDirectory()) return [path]
  return readdirSync(join(root, path)).flatMap((name) => filesBelow(`${path}/${name}`))
}

/** The folder of the built client. It is built anew only when its source or its settings have changed. */
export async function builtClient(): Promise<string> {
  // No build for the public: the kit's page is in it, and its map asks no server but ours.
  const config: InlineConfig = { root, mode: 'development', logLevel: 'warn' }
  const { define } = await resolveConfig(config, 'build', 'production', 'production')
  const hash = createHash('sha256').update(JSON.stringify(define))
  for (const file of SOURCES.flatMap(filesBelow)) {
    hash.update(`\0${file}\0`).update(readFileSync(join(root, file)))
  }
  const state = hash.digest('hex')
  if (existsSync(STATE) && readFileSync(STATE, 'utf8') === state) return BUILT

  console.log('· Building the client, once for each state of its source.')
  await build({ ...config, build: { outDir: BUILT } })
  writeFileSync(STATE, state)
  return BUILT
}

/** The client from its source, which the open page follows while somebody writes. */
export async function developmentClient(pageServer: Server) {
  const vite = await createServer({
    root,
    appType: 'custom',
    logLevel: 'warn',
    server: { middlewareMode: true, hmr: { server: pageServer } },
  })
  /** Answers missing files with 404, for which the development server would send the page. */
  const client: RequestListener = (request, response) => {
    vite.middlewares(request, response, async () => {
      const url = request.url ?? '/'
      if (isFile(url.split('?')[0] ?? '') && !url.startsWith('/index.html')) {
        response.writeHead(404).end()
        return
      }
      const page = readFileSync(join(root, 'index.html'), 'utf8')
      response.writeHead(200, { 'Content-Type': 'text/html; charset=utf-8' })
      response.end(await vite.transformIndexHtml(url, page))
    })
  }
  return { client, close: () => vite.close() }
}
