// Runs after the build: does the client still start quickly, and on the oldest supported browsers?
import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { gzipSync } from 'node:zlib'
import { inspectScript, inspectStyle } from './engine-floor.ts'

interface Chunk {
  file: string
  imports?: string[]
}

/** Kilobytes of script, compressed, that the page needs before somebody can go on. */
const FIRST_LOADS = [
  { until: 'a number can be typed', screens: ['LoginScreen'], limit: 210 },
  {
    until: 'the conversation list is drawn',
    screens: ['ShellChooser', 'ChatLayoutPage'],
    limit: 340,
  },
]
const FIRST_FILE_LIMIT = 5

const ENTRY = 'index.html'
const APPLICATION = 'src/app/Application.tsx'
const COMPATIBILITY = 'src/app/compatibility.ts'

const built = new URL('../dist/', import.meta.url)
const notes = new URL('.vite/', built)
const source = (path: string) => readFileSync(new URL(`../${path}`, import.meta.url), 'utf8')
const read = (file: string) => readFileSync(new URL(file, built), 'utf8')

if (!existsSync(notes)) {
  console.error('There is no fresh build to check. Run "npm run build".')
  process.exit(1)
}
const manifest: Record<string, Chunk> = JSON.parse(read('.vite/manifest.json'))
const faults: string[] = []

function report(what: string, size: number, limit: number, counted: string) {
  const line = `${what}: ${size.toFixed(1)} of ${limit} kB (${counted})`
  console.log(line)
  if (size > limit) faults.push(line)
}

function chunk(name: string): Chunk {
  const found = manifest[name]
  if (!found) throw new Error(`The build has no chunk for ${name}.`)
  return found
}

/** A chunk with everything that it imports before it can run. */
function filesOf(name: string, files = new Set<string>()): Set<string> {
  const { file, imports = [] } = chunk(name)
  if (files.has(file)) return files
  files.add(file)
  for (const other of imports) filesOf(other, files)
  return files
}

const kilobytes = (files: Iterable<string>) =>
  [...files].reduce((sum, file) => sum + gzipSync(read(file)).length, 0) / 1000

/** The file that src/app/screens.ts fetches a screen from. */
function fileOfScreen(screen: string): string {
  const fetched = new RegExp(`\\b${screen}:[^#]*import\\(\\s*'#([^']+)'`).exec(
    source('src/app/screens.ts'),
  )
  if (!fetched) throw new Error(`src/app/screens.ts does not say where ${screen} comes from.`)
  return `src/${fetched[1]}`
}

function checkSizes() {
  const firstFile = filesOf(ENTRY)
  report('First file', kilobytes(firstFile), FIRST_FILE_LIMIT, 'alone')
  if (firstFile.size > 1) {
    faults.push(
      `The first file must stand alone, but imports ${[...firstFile].slice(1).join(', ')}`,
    )
  }
  for (const { until, screens, limit } of FIRST_LOADS) {
    const parts = [ENTRY, APPLICATION, ...screens.map(fileOfScreen)]
    const files = new Set(parts.flatMap((part) => [...filesOf(part)]))
    report(`Script until ${until}`, kilobytes(files), limit, `${files.size} files`)
  }
}

function checkEngineFloor() {
  const { file: entry } = chunk(ENTRY)
  const supplied = read(chunk(COMPATIBILITY).file)
  const isSupplied = (name: string) =>
    new RegExp(`['"\`]${name.replace(/^.*\./, '')}['"\`]`).test(supplied)
  const files = readdirSync(built, { recursive: true, encoding: 'utf8' })

  for (const file of files.filter((name) => name.endsWith('.js'))) {
    const year = file === entry ? 2017 : 2021
    const { syntax, builtIns } = inspectScript(read(file))
    for (const [name, since] of syntax) {
      if (since > year) faults.push(`${file}: "${name}" is newer than the syntax of ${year}`)
    }
    for (const name of builtIns) {
      if (!isSupplied(name)) faults.push(`${file}: ${name} is missing in ${COMPATIBILITY}`)
    }
  }
  for (const file of files.filter((name) => name.endsWith('.css'))) {
    for (const name of inspectStyle(read(file))) {
      faults.push(`${file}: the oldest browsers cannot read "${name}"`)
    }
  }
}

checkSizes()
checkEngineFloor()
// The notes name every source file; they are for this check, not for the public.
rmSync(notes, { recursive: true })

if (faults.length > 0) {
  console.error(
    `\nThe build is not fit to ship:\n${faults.map((fault) => `- ${fault}`).join('\n')}`,
  )
  process.exitCode = 1
} else {
  console.log('Scripts and styles run on the oldest supported browsers.')
}
