import { normaliseMedication } from '#account/child/normalise.ts'
import type { Medication } from '#account/child/records.ts'
import type { Chance } from '#realtime/testing/chance.ts'
import type { Fault } from '../../../../services/ground/faults.ts'
import type { Lab } from '../../../../services/lab.ts'
import type { FakeClock } from '../../../../services/testing/fake-clock.ts'
import type { MedicinePart } from '../medicine-writes.ts'

/** A write that has left the phone. */
export interface Sent {
  part: MedicinePart
  body: Record<string, unknown>
  /** "pause", for a new state. */
  verb: string | undefined
  /** The medicine as this phone has read it last. */
  read: Medication | null
}

interface Options {
  /** The result is called when the service has heard of it, which may be after the phone has given up. */
  onSend(sent: Sent): () => void
  say(what: string): void
}

const partOfPath = (path: string): MedicinePart => {
  if (path.endsWith('/schedule')) return 'dose'
  if (path.includes('/reminder')) return 'reminder'
  return /:\w+$/.test(path) ? 'state' : 'texts'
}

/** Tells when the service has made a write, also one whose answer is lost. */
async function heard(answered: Promise<Response>, land?: () => void): Promise<Response> {
  let isMade = true
  try {
    const answer = await answered
    isMade = answer.ok
    return answer
  } finally {
    if (isMade) land?.()
  }
}

/** One phone's way to the services, on which anything may go wrong that does on a real one. */
export function createLine(lab: Lab, clock: FakeClock, chance: Chance, { onSend, say }: Options) {
  let isCalm = false
  let deafUntil = 0
  let read: Medication | null = null
  let readAt = 0
  let unansweredAt = 0
  const wait = (ms: number) => new Promise<void>((resolve) => clock.setTimeout(resolve, ms))

  function keep(raw: unknown): void {
    const one = Array.isArray(raw) ? raw[0] : raw
    if (!one || typeof one !== 'object' || !('supersededSchedules' in one)) return
    read = normaliseMedication(one)
    readAt = clock.now()
  }

  async function call(
    input: string | URL | Request,
    init?: RequestInit,
    { fault, land }: { fault?: Fault; land?: () => void } = {},
  ): Promise<Response> {
    await wait(chance.between(5, 400))
    if (fault) lab.driver.fault(fault)
    const answer = await heard(lab.fetch(input, init), land)
    const text = await answer.text()
    await wait(chance.between(5, 400))
    if (init?.signal?.aborted) throw init.signal.reason
    if (answer.ok) keep(text && JSON.parse(text))
    return new Response(text || null, { status: answer.status })
  }

  /** What becomes of a write. */
  function mishap(path: string): Partial<Fault> | 'late' | null {
    let chosen: Partial<Fault> | 'late' | null = null
    const choose = (one: typeof chosen) => () => {
      chosen = one
    }
    if (isCalm) return null
    chance.doOne([
      [40, choose(null)],
      [25, choose('late')],
      [8, choose({ lose: 'answer' })],
      [4, choose({ lose: 'request' })],
      [4, choose({ lose: 'connection' })],
      [4, choose({ twice: true })],
      [8, choose({ answer: { status: 503 } })],
      [6, choose({ answer: { status: 400 } })],
    ])
    say(`(${path}: ${JSON.stringify(chosen)})`)
    return chosen
  }

  const fetch: typeof globalThis.fetch = async (input, init) => {
    const method = init?.method ?? 'GET'
    const path = new URL(String(input)).pathname
    if (method === 'GET') {
      if (clock.now() < deafUntil) throw new TypeError('Failed to fetch')
      return call(input, init)
    }
    if (!path.includes('/v1/medications/')) return call(input, init)
    const body = init?.body ? JSON.parse(String(init.body)) : {}
    const land = onSend({ part: partOfPath(path), verb: /:(\w+)$/.exec(path)?.[1], body, read })
    const before = unansweredAt
    unansweredAt = clock.now()
    const fault = mishap(path)
    if (fault === 'late') {
      // Giving up does not call back what is on its way.
      const delay = chance.between(1000, 100_000)
      clock.setTimeout(() => {
        say(`(${path} ${init?.body} lands)`)
        void heard(lab.fetch(input, { ...init, signal: null }), land)
      }, delay)
      await wait(chance.between(5, 3000))
      throw new TypeError('Failed to fetch')
    }
    const isHeard = !fault?.answer && fault?.lose !== 'request'
    const answer = await call(input, init, {
      fault: fault ? { method, path, ...fault } : undefined,
      land: isHeard ? land : undefined,
    })
    unansweredAt = before
    return answer
  }

  return {
    fetch,
    readAt: () => readAt,
    /** When the last write was sent that has no answer. */
    unansweredAt: () => unansweredAt,
    /** No read is answered for a while. */
    goDeaf(ms: number): void {
      deafUntil = clock.now() + ms
    },
    calm(): void {
      isCalm = true
      deafUntil = 0
    },
  }
}
