import { randomInt } from 'node:crypto'
import type { LegalVersions } from './ground/accounts.ts'
import { type Clock, systemClock, wait } from './ground/clock.ts'
import { clientConfig, DEFAULT_SWITCHES } from './ground/config.ts'
import { prepareData } from './ground/data.ts'
import { openDatabase } from './ground/database.ts'
import { createDriver } from './ground/driver.ts'
import { CUT, createFaults } from './ground/faults.ts'
import { createGround, type Settings, type Switches } from './ground/ground.ts'
import { createInProcessSocket, type LabSocket } from './ground/in-process-socket.ts'
import { createRandom } from './ground/random.ts'
import { answerFrom, type Incoming, Refusal } from './ground/router.ts'
import type { Service } from './ground/service.ts'
import { createSockets } from './ground/sockets.ts'
import { keepStaffWorking } from './ground/staff.ts'
import { builtFile, configScript, contentPolicy } from './ground/web.ts'
import { type ListedService, SERVICES } from './list.ts'

/** The origins of a lab that is called within the process. */
const PAGE = 'http://app.lab'
const BACK_END = 'http://services.lab'

const CORS = {
  'Access-Control-Allow-Origin': '*',
  'Access-Control-Allow-Methods': 'GET, POST, PUT, PATCH, DELETE',
  'Access-Control-Allow-Headers': 'Authorization, Content-Type, Idempotency-Key, x-clinic-id',
  'Access-Control-Max-Age': '600',
}

export interface LabOptions {
  clock?: Clock
  /** The file that keeps the data; without one they live in memory. */
  data?: string
  switches?: Partial<Switches>
  /** Repeats the chance of an earlier lab. */
  seed?: number
  /** How long everything within the process is on its way, in milliseconds; asked each time. */
  latency?: () => number
  /** The folder of the built client. */
  client?: string
  /** How long things wait until staff see to them; without it, until the driver asks. */
  staffDelayMs?: number
  /** Hears of every call that no right client makes. */
  onComplaint?: (complaint: string) => void
}

export interface LabChanges {
  switches?: Partial<Switches>
  legal?: LegalVersions | null
  licenceRequired?: boolean
  mediaHosts?: string[]
}

/** The back end on this machine: all services, on one database and one clock. */
export function createLab(options: LabOptions = {}) {
  const { clock = systemClock, data, client, staffDelayMs, seed = randomInt(2 ** 31) } = options
  const latency = () => Math.round(options.latency?.() ?? 0)
  const settings: Settings = {
    switches: { ...DEFAULT_SWITCHES, ...options.switches },
    legal: null,
    licenceRequired: true,
    mediaHosts: null,
  }
  const db = openDatabase(data)
  const ground = createGround(db, clock, createRandom(seed), settings)
  const listed: ListedService[] = SERVICES.map((create) => create(ground))
  const services: Service[] = listed
  prepareData(ground, services, data !== undefined)

  const faults = createFaults(clock)
  /** What no right client does. */
  const complaints: string[] = []
  let upAgainAt = 0

  const complain = (complaint: string) => {
    complaints.push(complaint)
    options.onComplaint?.(complaint)
  }
  const complainAbout =
    ({ method, url }: Incoming) =>
    (what: string) =>
      complain(`${method} ${url.pathname}: ${what}`)

  const isDown = () => clock.now() < upAgainAt
  const sockets = createSockets(
    ground,
    services.flatMap(({ handlers = [] }) => handlers),
    services.flatMap(({ watch }) => watch ?? []),
    faults,
    isDown,
    complain,
  )

  function restart(downMs = 1000): void {
    upAgainAt = clock.now() + downMs
    sockets.cut()
  }

  if (staffDelayMs !== undefined) {
    const steps = services.flatMap(({ staff = [] }) => staff)
    keepStaffWorking(ground, steps, staffDelayMs, complain)
  }

  const unknown = (incoming: Incoming) => {
    complainAbout(incoming)('there is nothing at this address')
    return new Refusal(404, 'There is nothing at this address').toResponse()
  }

  async function callService(incoming: Incoming): Promise<Response> {
    const path = incoming.url.pathname
    const complain = complainAbout(incoming)
    for (const { base, routes } of services) {
      if (!path.startsWith(`${base}/`)) continue
      const below = path.slice(base.length)
      const { authenticate } = ground.tokens
      const answer = await answerFrom(routes, below, incoming, authenticate, complain)
      if (answer) return answer
    }
    return unknown(incoming)
  }

  async function servePage(incoming: Incoming, servicesOrigin: string): Promise<Response> {
    const path = incoming.url.pathname
    if (path.startsWith('/api/')) return callService(incoming)
    if (path === '/config.js') return configScript(clientConfig(servicesOrigin, settings.switches))
    const acceptsGzip = /\bgzip\b/.test(incoming.headers.get('Accept-Encoding') ?? '')
    const file = client && (await builtFile(client, path, acceptsGzip))
    if (file) file.headers.set('Content-Security-Policy', contentPolicy(servicesOrigin))
    // Browsers look there by themselves.
    if (!file && path.startsWith('/.well-known/')) return new Response(null, { status: 404 })
    return file || unknown(incoming)
  }

  /**
   * Answers a call to one of the two origins; null stands for a broken connection, and `CUT` for one after
   * which the caller repeats it.
   */
  async function answer(
    incoming: Incoming,
    to: 'page' | 'services',
    servicesOrigin = BACK_END,
  ): Promise<Response | typeof CUT | null> {
    if (isDown()) return null
    if (to === 'page') {
      return faults.handle(incoming, (call) => servePage(call, servicesOrigin))
    }
    if (incoming.method === 'OPTIONS') return new Response(null, { status: 204, headers: CORS })
    const response = await faults.handle(incoming, callService)
    if (response instanceof Response) response.headers.set('Access-Control-Allow-Origin', '*')
    return response
  }

  async function travel(): Promise<void> {
    const delay = latency()
    if (delay > 0) await wait(clock, delay)
  }

  /** The platform's `fetch`, for a client in the same process. */
  async function fetch(input: string | URL | Request, init?: RequestInit): Promise<Response> {
    const request = new Request(input, init)
    const url = new URL(request.url)
    const to = url.origin === PAGE ? 'page' : 'services'
    if (to === 'services' && url.origin !== BACK_END) {
      throw new TypeError(`fetch failed: there is no ${url.origin}`)
    }
    const body = new Uint8Array(await request.arrayBuffer())
    const signal = init?.signal ?? request.signal
    signal.throwIfAborted()
    const aborted = new Promise<never>((_, reject) => {
      signal.addEventListener('abort', () => reject(signal.reason), { once: true })
    })
    const incoming = { method: request.method, url, headers: request.headers, body }
    const answered = travel()
      .then(() => answer(incoming, to))
      .then((response) => (response === CUT ? answer(incoming, to) : response))
      .then((response) => travel().then(() => response))
    const response = await Promise.race([answered, aborted])
    if (!(response instanceof Response)) throw new TypeError('fetch failed: the connection broke')
    return response
  }

  /** The Socket.IO client's way to open a socket, for a client in the same process. */
  function connect(address: string, options: { auth?: unknown } = {}): LabSocket {
    const url = new URL(address)
    const served = url.origin === BACK_END ? url : null
    return createInProcessSocket({ sockets, clock, latency }, served, options.auth)
  }

  return {
    fetch,
    connect,
    answer,
    sockets,
    complaints,
    driver: createDriver(ground, listed, sockets, faults, restart),
    /** What `/config.js` tells a client in the same process. */
    get config() {
      return clientConfig(BACK_END, settings.switches)
    },
    /** Changes what the deployment offers; pages hear of new switches when they load. */
    configure({ switches, ...others }: LabChanges): void {
      Object.assign(settings.switches, switches)
      Object.assign(settings, others)
    },
    close(): void {
      upAgainAt = Number.POSITIVE_INFINITY
      sockets.cut()
      for (const service of services) service.close?.()
      ground.stop()
      db.close()
    },
  }
}

export type Lab = ReturnType<typeof createLab>
