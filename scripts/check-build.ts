// Runs after the build: does the client still start quickly, and on the oldest supported browsers?
import { existsSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { type ChunkNotes, checkSizes, chunkHolding, FIRST_FILE } from './build-sizes.ts'
import { inspectScript, inspectStyle } from './engine-floor.ts'

const COMPATIBILITY = 'src/app/compatibility.ts'

const built = new URL('../dist/', import.meta.url)
const notes = new URL('.vite/', built)
const read = (file: string) => readFileSync(new URL(file, built), 'utf8')

if (!existsSync(notes)) {
  console.error('There is no fresh build to check. Run "npm run build".')
  process.exit(1)
}
const chunks: ChunkNotes[] = JSON.parse(read('.vite/chunks.json'))
const faults = checkSizes(chunks)

function checkEngineFloor() {
  const { file: entry } = chunkHolding(chunks, FIRST_FILE)
  const supplied = read(chunkHolding(chunks, COMPATIBILITY).file)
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

/** A script that tells when it was built gets a new name each time, and so does all that imports it. */
function checkNames() {
  for (const { file } of chunks) {
    const [moment] = /\d{4}-?\d\d-?\d\dT\d\d:?\d\d/.exec(read(file)) ?? []
    if (moment) faults.push(`${file}: with "${moment}" in it, each build would rename it`)
  }
}

checkEngineFloor()
checkNames()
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
