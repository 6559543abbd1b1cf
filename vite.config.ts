import { relative } from 'node:path'
import react from '@vitejs/plugin-react'
import { build, minify, type Plugin, type Rolldown, transformWithOxc } from 'vite'
import { defineConfig } from 'vitest/config'
import release from './package.json' with { type: 'json' }
import type { ChunkNotes } from './scripts/build-sizes.ts'
import { FIRST_FILE, HEAVY_LIBRARY } from './scripts/build-sizes.ts'
import { bundleVersion } from './scripts/bundle-version.ts'

/** Public settings that a build may carry; the runtime file wins over them, the profile stands behind. */
const BUILD_SETTINGS = [
  'API_BASE_URL',
  'AUTH_BASE_URL',
  'UPLOADER_BASE_URL',
  'NOTIFICATION_BASE_URL',
  'JOURNEY_API_BASE_URL',
  'PLAN_API_BASE_URL',
  'CLINIC_API_BASE_URL',
  'FINANCE_API_BASE_URL',
  'FAMILYBOT_API_BASE_URL',
  'CHAT_V2_SOCKET_URL',
  'SKILLS_API_BASE_URL',
  'SHOW_DEV_OTP',
  'LUMETH_ENABLED',
  'ASSISTANT_SHELL_ENABLED',
  'ROOMS_ENABLED',
  'FAMILY_MEMBERS_ENABLED',
  'SKILLS_INTEGRATION_ENABLED',
  'ASSISTANT_UID',
]

const ENGINES = ['chrome90', 'safari15', 'firefox90']

/** One classic script under a name that never changes: browsers look there for a newer worker. */
function serviceWorker(): Plugin {
  async function bundle(file: string): Promise<string> {
    const built = await build({
      configFile: false,
      root: import.meta.dirname,
      publicDir: false,
      logLevel: 'warn',
      build: {
        write: false,
        target: ENGINES,
        lib: { entry: `src/sw/${file}`, formats: ['iife'], name: 'worker' },
      },
    })
    const [result] = [built].flat()
    if (!result || !('output' in result)) throw new Error('The service worker was not built.')
    return result.output[0].code
  }
  return {
    name: 'quorel:service-worker',
    configureServer({ middlewares }) {
      middlewares.use('/sw.js', (_request, response, next) => {
        const headers = { 'Content-Type': 'text/javascript', 'Cache-Control': 'no-store' }
        bundle('push-worker.ts').then((code) => response.writeHead(200, headers).end(code), next)
      })
    },
    async generateBundle() {
      this.emitFile({ type: 'asset', fileName: 'sw.js', source: await bundle('worker.ts') })
    },
  }
}

/**
 * Off unless CLINIC_SECTION is "true". Only a build for tests leaves it to the page, so that one
 * build serves the journeys with it and those without.
 */
function clinicSection(): Plugin {
  return {
    name: 'quorel:clinic-section',
    config(_config, { command, mode }) {
      const isForJourneys = command === 'build' && mode === 'test'
      const chosen = String(process.env.CLINIC_SECTION === 'true')
      return {
        define: { __CLINIC_SECTION__: isForJourneys ? 'globalThis.__QUOREL_CLINIC__' : chosen },
      }
    },
  }
}

/** The distribution channel of a build, for the machinery that ships it. */
function buildChannelFile(): Plugin {
  return {
    name: 'quorel:build-channel',
    apply: 'build',
    generateBundle() {
      const source = `${JSON.stringify({ profile: 'ir', channel: 'direct' })}\n`
      this.emitFile({ type: 'asset', fileName: 'build-channel.json', source })
    },
  }
}

/**
 * The first file has to run on web views that are too old for everything else, to say so.
 * It is therefore written in the syntax of 2017, whatever the target of the other files.
 */
function oldSyntaxForFirstFile(): Plugin {
  return {
    name: 'quorel:first-file',
    apply: 'build',
    generateBundle: {
      // After the bundler has shortened the code: that brings new syntax back.
      order: 'post',
      async handler(_options, bundle) {
        for (const chunk of Object.values(bundle)) {
          if (chunk.type !== 'chunk' || !chunk.moduleIds.some((id) => id.endsWith(FIRST_FILE)))
            continue
          const target = 'es2017'
          const lowered = await transformWithOxc(chunk.code, 'first-file.js', { target })
          chunk.code = (
            await minify('first-file.js', lowered.code, { module: true, compress: { target } })
          ).code
        }
      },
    },
  }
}

/**
 * The page alone carries the build's identity. In a script it would rename that one and all that import
 * it with every build, and everybody would fetch them again.
 */
function bundleVersionInPage(): Plugin {
  const attrs = { name: 'bundle-version', content: bundleVersion() }
  return {
    name: 'quorel:bundle-version',
    transformIndexHtml: () => [{ tag: 'meta', attrs, injectTo: 'head' }],
  }
}

/** Everybody fetches the page at each start, and nobody reads its comments and indents there. */
function pageWithoutComments(): Plugin {
  return {
    name: 'quorel:page-without-comments',
    apply: 'build',
    transformIndexHtml: (html) => html.replace(/<!--.*?-->|^\s+/gms, ''),
  }
}

/**
 * Lets the page fetch the application beside the first file, not only once that has run. Its styles stand
 * at the end, so that the splash is painted without them. What only a session needs has no `rel` yet: the
 * first file adds it.
 */
function preloadApplication(): Plugin {
  return {
    name: 'quorel:preload-application',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_html, { bundle = {} }) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
        const scripts = new Set<string>()
        const add = (name: string) => {
          const chunk = chunks.find(({ fileName }) => fileName === name)
          if (!chunk || chunk.isEntry || scripts.has(name)) return
          scripts.add(name)
          chunk.imports.forEach(add)
        }
        const addAllFor = (part: string) => {
          const before = [...scripts]
          const chunk = chunks.find(({ name }) => name === part)
          if (chunk) add(chunk.fileName)
          return [...scripts].filter((name) => !before.includes(name))
        }
        const link = (injectTo: 'head' | 'body', attrs: object) => (name: string) => ({
          tag: 'link',
          attrs: { ...attrs, crossorigin: true, href: `/${name}` },
          injectTo,
        })
        const application = chunks.find(({ name }) => name === 'Application')
        const styles = [...(application?.viteMetadata?.importedCss ?? [])]
        return [
          ...addAllFor('Application').map(
            link('head', { rel: 'modulepreload', fetchpriority: 'low' }),
          ),
          ...addAllFor('screen-files').map(link('head', { class: 'for-session' })),
          ...styles.map(link('body', { rel: 'stylesheet' })),
        ]
      },
    },
  }
}

/** What lies in each chunk and what it imports, for scripts/check-build.ts. */
function chunkNotes(): Plugin {
  return {
    name: 'quorel:chunk-notes',
    apply: 'build',
    generateBundle: {
      // After the chunks that held nothing but styles are gone.
      order: 'post',
      handler(_options, bundle) {
        const chunks = Object.values(bundle).filter((file) => file.type === 'chunk')
        const notes = chunks.map(
          (chunk): ChunkNotes => ({
            file: chunk.fileName,
            modules: chunk.moduleIds.map((id) => relative('.', id).replaceAll('\\', '/')),
            imports: chunk.imports,
            dynamicImports: chunk.dynamicImports,
            styles: [...(chunk.viteMetadata?.importedCss ?? [])],
          }),
        )
        const source = JSON.stringify(notes)
        this.emitFile({ type: 'asset', fileName: '.vite/chunks.json', source })
      },
    },
  }
}

/**
 * A heavy library goes by its own name, so that whoever watches the network sees it come. A shared
 * file has none: each importer would repeat it, and it would say little of the content.
 */
function chunkFileNames({ isDynamicEntry, facadeModuleId }: Rolldown.PreRenderedChunk): string {
  if (!isDynamicEntry) return 'assets/[hash].js'
  const library = HEAVY_LIBRARY.exec(facadeModuleId ?? '')?.[1]
  return `assets/${library ?? '[name]'}-[hash].js`
}

/** Where the map of peer care gets its tiles. Development and tests ask no server but our own. */
function mapTiles(): Plugin {
  return {
    name: 'quorel:map-tiles',
    config(_config, { mode }) {
      const byDefault =
        mode === 'production'
          ? 'https://{s}.tile.openstreetmap.org/{z}/{x}/{y}.png'
          : '/api/tiles/{z}/{x}/{y}'
      return {
        define: { __MAP_TILE_URL__: JSON.stringify(process.env.MAP_TILE_URL?.trim() || byDefault) },
      }
    },
  }
}

/** Where the public finds the client: the Android app asks there, and care links lead there. */
function publicAddress(): Plugin {
  return {
    name: 'quorel:public-address',
    config(_config, { mode }) {
      const byDefault = mode === 'test' ? 'https://app.quorel.example' : ''
      const address = process.env.APP_BASE_URL?.trim() || byDefault
      return { define: { __APP_BASE_URL__: JSON.stringify(address) } }
    },
  }
}

export default defineConfig({
  plugins: [
    react(),
    mapTiles(),
    publicAddress(),
    serviceWorker(),
    clinicSection(),
    buildChannelFile(),
    oldSyntaxForFirstFile(),
    bundleVersionInPage(),
    pageWithoutComments(),
    preloadApplication(),
    chunkNotes(),
  ],
  define: {
    __APP_VERSION__: JSON.stringify(release.version),
    __SUPPORT_EMAIL__: JSON.stringify(process.env.SUPPORT_EMAIL?.trim() ?? ''),
    __BUILD_SETTINGS__: JSON.stringify(
      Object.fromEntries(BUILD_SETTINGS.map((name) => [name, process.env[name] ?? ''])),
    ),
  },
  build: {
    target: ENGINES,
    // The build's own check (scripts/check-build.ts) measures what a page really needs first.
    chunkSizeWarningLimit: 2000,
    rolldownOptions: { output: { chunkFileNames } },
  },
  test: {
    include: ['{src,services,scripts}/**/*.test.ts'],
    environment: 'node',
    // Some tests import the files that they test: a busy machine takes its time to read them.
    testTimeout: 20_000,
  },
})
