// What a page fetches, worked out from the notes that the build takes of its chunks.
import { readFileSync } from 'node:fs'
import { gzipSync } from 'node:zlib'

export interface ChunkNotes {
  file: string
  /** The source files in it, as paths from the root of the repository. */
  modules: string[]
  imports: string[]
  dynamicImports: string[]
  styles: string[]
}

/** Maps, codes, streams and calls: each is fetched when somebody uses it, never ahead. */
export const HEAVY_LIBRARY =
  /node_modules\/(hls\.js|wavesurfer\.js|leaflet|uqr|libphonenumber-js|mediasoup-client)\//

/** What the journey shows in place of its own page, one at a time: pages, as far as sizes go. */
const JOURNEY_VIEWS = [
  'src/care/family/TherapistsScreen.tsx',
  'src/lumeth/area/LumethArea.tsx',
  'src/lumeth/history/CareHistoryView.tsx',
  'src/skills/path/GrowthPathPage.tsx',
  'src/skills/questions/DailyLifeStep.tsx',
  'src/skills/questions/StartingPointQuestions.tsx',
]

/** What the sign-in page fetches once it is used. */
const ONLY_SIGNED_OUT = ['src/shell/sign-in/CodeStep.tsx', 'src/shell/sign-in/SignedOutNotice.tsx']
const KIT = ['src/kit/KitPage.tsx', 'src/kit/KitScreen.tsx']

export const FIRST_FILE = 'src/app/main.ts'
const START = [FIRST_FILE, 'src/app/Application.tsx']
/** Comes before any screen but the sign-in. */
const BEYOND_SIGN_IN = 'src/app/screen-files.ts'

const read = (path: string) => readFileSync(new URL(`../${path}`, import.meta.url))

const knownSizes = new Map<string, number>()

/** The size of a file as it travels: compressed, which typefaces and pictures are already. */
function sizeOf(file: string): number {
  const known = knownSizes.get(file)
  if (known !== undefined) return known
  const content = read(`dist/${file}`)
  const { length } = /\.(woff2|png)$/.test(file) ? content : gzipSync(content)
  knownSizes.set(file, length)
  return length
}

const kilobytes = (files: Iterable<string>) =>
  [...files].reduce((sum, file) => sum + sizeOf(file), 0) / 1000

/** The source file of each screen that is built, by its name. */
function readScreens(): Map<string, string> {
  const lines = String(read('src/app/screen-files.ts')).matchAll(
    /(\w+): \(\) =>\s*import\(\s*'#([^']+)'/g,
  )
  return new Map([...lines].map(([, name = '', path]) => [name, `src/${path}`]))
}

const namesIn = (text: string) => [...text.matchAll(/screens\.(\w+)/g)].map(([, name = '']) => name)

/** All that stands between the brackets of a call, up to the one that closes it. */
function argumentsIn(afterBracket: string): string {
  let depth = 1
  const end = [...afterBracket].findIndex((letter) => {
    if (letter === '(') depth++
    if (letter === ')') depth--
    return depth === 0
  })
  return afterBracket.slice(0, end)
}

/** The screens that the background fetches for somebody who is signed in. */
function screensAhead(): string[] {
  const table = String(read('src/app/routes.ts'))
  const seldom = table
    .split(/\bseldom\(/)
    .slice(1)
    .map(argumentsIn)
    .flatMap(namesIn)
  return namesIn(table).filter((name) => !seldom.includes(name))
}

/** The screens that the route table names in these of its lists, and nowhere else. */
function screensOnlyIn(...lists: string[]): string[] {
  const table = String(read('src/app/routes.ts'))
  let rest = table
  for (const list of lists) {
    const [found] = new RegExp(`const ${list} = \\[.*?\\n  \\]\\n`, 's').exec(table) ?? []
    if (!found) throw new Error(`src/app/routes.ts has no list "${list}".`)
    rest = rest.replace(found, '')
  }
  return namesIn(table).filter((name) => !namesIn(rest).includes(name))
}

/** The page and the files that it names, but for a home screen's icon and what only a session needs. */
function filesOfPage(): string[] {
  const page = String(read('dist/index.html')).replace(
    /<link (rel="apple-touch-icon"|class="for-session").*?>/g,
    '',
  )
  const named = [...page.matchAll(/(?:href|src)="\/([^"]+)"/g)].map(([, file = '']) => file)
  return ['index.html', ...named]
}

export function chunkHolding(chunks: readonly ChunkNotes[], module: string): ChunkNotes {
  const found = chunks.find(({ modules }) => modules.includes(module))
  if (!found) throw new Error(`The build has no chunk for ${module}.`)
  return found
}

/** Prints each size beside its limit, and returns what is wrong. */
export function checkSizes(chunks: readonly ChunkNotes[]): string[] {
  const faults: string[] = []
  const screens = readScreens()
  const sourcesOf = (names: string[]) => names.flatMap((name) => screens.get(name) ?? [])
  const chunksOf = (files: string[]) => chunks.filter(({ file }) => files.includes(file))
  const filesOf = (found: ChunkNotes[]) => found.map(({ file }) => file)

  function follow(first: ChunkNotes[], further: (chunk: ChunkNotes) => ChunkNotes[]) {
    const found = new Set(first)
    for (const chunk of found) for (const other of further(chunk)) found.add(other)
    return [...found]
  }
  const withImports = (first: ChunkNotes[]) => follow(first, ({ imports }) => chunksOf(imports))
  const neededFor = (...modules: string[]) =>
    withImports(modules.map((module) => chunkHolding(chunks, module)))
  const neededToDraw = (...names: string[]) =>
    neededFor(...START, BEYOND_SIGN_IN, ...names.map((name) => screens.get(name) ?? name))

  /** The first thing in these chunks that is not to be fetched ahead. */
  const unwantedIn = (found: ChunkNotes[], foreign: string[]) =>
    found
      .flatMap(({ modules }) => modules)
      .find((module) => HEAVY_LIBRARY.test(module) || foreign.includes(module))

  function report(what: string, limit: number, files: string[]) {
    const counted = new Set(files)
    const size = kilobytes(counted)
    const line = `${what}: ${size.toFixed(1)} of ${limit} kB (files: ${counted.size})`
    console.log(line)
    if (size > limit) faults.push(line)
  }

  const [firstFile = '', ...imported] = filesOf(neededFor(FIRST_FILE))
  report('First file', 5, [firstFile])
  if (imported.length > 0) {
    faults.push(`The first file must stand alone, but imports ${imported.join(', ')}`)
  }

  const signIn = neededFor(...START)
  report('Script until a number can be typed', 170, filesOf(signIn))

  const signedOut = [...signIn, ...neededFor('src/app/compatibility.ts')]
  report('Everything until a key is pressed, signed out', 280, [
    ...filesOfPage(),
    // The worker takes the typeface from what the page has fetched already.
    'fonts/vazirmatn-arabic.woff2',
    'fonts/vazirmatn-latin.woff2',
    'sw.js',
    'offline.html',
    ...signedOut.flatMap(({ file, styles }) => [file, ...styles]),
  ])

  const list = neededToDraw('ShellChooser', 'ChatLayoutPage')
  report('Script until the conversation list is drawn', 270, filesOf(list))

  const familyOnly = sourcesOf(screensOnlyIn('chatPages', 'guardianPages'))
  const practitionerOnly = sourcesOf(screensOnlyIn('practitionerPages'))
  for (const [name, source] of screens) {
    const foreign = [familyOnly, practitionerOnly].filter((own) => !own.includes(source)).flat()
    const unwanted = unwantedIn(neededToDraw(name), foreign)
    if (unwanted) faults.push(`${name} brings ${unwanted} to people who may never need it`)
  }

  const notForFamilies = [...practitionerOnly, ...ONLY_SIGNED_OUT, ...KIT]
  const isForFamilies = (chunk: ChunkNotes) => !unwantedIn(withImports([chunk]), notForFamilies)
  const holding = (sources: string[]) => sources.map((source) => chunkHolding(chunks, source))
  const screenChunks = holding([...screens.values()])
  const views = holding(JOURNEY_VIEWS)
  const ahead = holding(sourcesOf(screensAhead())).filter(isForFamilies)
  const pages = [...screenChunks, ...views]
  const isPart = (chunk: ChunkNotes) => !pages.includes(chunk) && isForFamilies(chunk)

  // The background fetches the screens, but only a page that is drawn fetches its sheets and parts.
  // An upper bound: all switches at once, and the page with the heaviest parts, all of them.
  const frames = neededToDraw('ShellChooser', 'ChatLayoutPage')
  const whenLeftOn = (page: ChunkNotes) =>
    filesOf([
      ...withImports(ahead),
      ...follow([...frames, page], ({ imports, dynamicImports }) => [
        ...chunksOf(imports),
        ...chunksOf(dynamicImports).filter(isPart),
      ]),
    ])
  const [heaviest = []] = pages
    .filter(isForFamilies)
    .map(whenLeftOn)
    .sort((a, b) => kilobytes(new Set(b)) - kilobytes(new Set(a)))
  report('All script that a family fetches unasked', 800, heaviest)

  return faults
}
