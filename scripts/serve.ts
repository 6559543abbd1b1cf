import { mkdirSync } from 'node:fs'
import { createServer } from 'node:http'
import { networkInterfaces } from 'node:os'
import { join } from 'node:path'
import { parseArgs } from 'node:util'
import { PEOPLE } from '../services/auth/seed/people.ts'
import { DEFAULT_SWITCHES } from '../services/ground/config.ts'
import { createLab } from '../services/lab.ts'
import { serveLab } from '../services/server.ts'
import { builtClient, developmentClient } from './clients.ts'

const dataFolder = join(import.meta.dirname, '../.data')

/** Reads the deployment's switches from the options, such as --assistant-shell or --no-rooms. */
function chosenOptions() {
  const optionOf = (name: string) =>
    name.replace(/[A-Z]/g, (capital) => `-${capital.toLowerCase()}`)
  const names = Object.keys(DEFAULT_SWITCHES)
  const options = Object.fromEntries(
    [...names, 'clinic', 'dev'].map((name) => [optionOf(name), { type: 'boolean' }] as const),
  )
  const { values } = parseArgs({ options, allowNegative: true })
  const switches = Object.fromEntries(
    names.flatMap((name) => {
      const chosen = values[optionOf(name)]
      return chosen === undefined ? [] : [[name, chosen]]
    }),
  )
  return { switches, hasClinic: values.clinic, isDevelopment: values.dev === true }
}

/** The address of this machine in its own network, for a phone. */
function networkAddress(): string | undefined {
  return Object.values(networkInterfaces())
    .flatMap((addresses) => addresses ?? [])
    .find(({ family, internal }) => family === 'IPv4' && !internal)?.address
}

const { switches, hasClinic, isDevelopment } = chosenOptions()
// The clinic section is a setting of the build, and no switch of the deployment.
if (hasClinic !== undefined) process.env.CLINIC_SECTION = String(hasClinic)

const pageServer = createServer()
const development = isDevelopment ? await developmentClient(pageServer) : undefined

mkdirSync(dataFolder, { recursive: true })
const lab = createLab({
  data: join(dataFolder, 'lab.sqlite'),
  client: development ? undefined : await builtClient(),
  switches,
  staffDelayMs: 8000,
  onComplaint: (complaint) => console.warn(`The client is wrong: ${complaint}`),
})

const served = await serveLab(lab, {
  port: Number(process.env.PORT ?? 5173),
  host: '0.0.0.0',
  pageServer,
  client: development?.client,
})

const phone = networkAddress()
const numbers = PEOPLE.map(({ phone: number, about, firstName = '', lastName = '' }) => {
  const national = number.replace(/^\+98(\d{3})(\d{3})(\d{4})$/, '0$1 $2 $3')
  return `  ${national}   ${about.padEnd(50)} ${firstName} ${lastName}`.trimEnd()
})

console.log(`
Quorel is running at http://localhost:${served.pagePort}
${phone ? `On a phone in the same network: http://${phone}:${served.pagePort}\n(calls and notifications need https, and are missing there)\n` : ''}
Sign in with one of these numbers; the code appears on the page. Any other number registers.

${numbers.join('\n')}

Press Ctrl-C to stop.`)

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.once(signal, async () => {
    await Promise.all([development?.close(), served.close()])
    lab.close()
    process.exit(0)
  })
}
