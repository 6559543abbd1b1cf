import { skillsApi } from '#skills/api/skills-api.ts'
import { pendingTriageBranches } from '#skills/growth/side-reads.ts'
import { type ClientDetails, clientDetailsOf } from './activity.ts'

/** More would hold up every other call of the page, and run into their time limit themselves. */
const REQUESTS_AT_ONCE = 6
/** About as many clients as are on screen without scrolling. */
const SCREENFUL = 10
/** Of three requests each: one client that is slow leaves enough to fill the six places. */
const CLIENTS_AT_ONCE = 3

// For the whole page: a new round begins while requests of the last one are still open.
let openRequests = 0
const waiting: (() => void)[] = []

async function inTurn<Answer>(request: () => Promise<Answer>, isWanted: () => boolean) {
  if (openRequests < REQUESTS_AT_ONCE) openRequests++
  else await new Promise<void>((go) => waiting.push(go))
  try {
    if (!isWanted()) throw new Error('Nobody waits for these details any more')
    return await request()
  } finally {
    const next = waiting.shift()
    if (next) next()
    else openRequests--
  }
}

async function loadClientDetails(profileId: string, isWanted: () => boolean) {
  const [overview, state, pending] = await Promise.all([
    inTurn(() => skillsApi.overview(profileId), isWanted),
    inTurn(() => skillsApi.state(profileId), isWanted),
    inTurn(() => pendingTriageBranches(profileId), isWanted),
  ])
  return clientDetailsOf(overview.branches, state.nodes, pending)
}

interface DetailsRound {
  /** Asked before every client: those that are listed now, from the top. They go first. */
  shown(): readonly { id: string }[]
  /** By an earlier round. */
  isKnown(profileId: string): boolean
  isWanted(): boolean
  /** Not called for a client whose details could not be read. */
  onDetails(profileId: string, details: ClientDetails): void
}

/** Reads the details of each client once. Never fails. */
export async function loadAllClientDetails(
  clients: readonly { id: string }[],
  { shown, isKnown, isWanted, onDetails }: DetailsRound,
): Promise<void> {
  const unread = new Set(clients.map(({ id }) => id))

  async function readOn(): Promise<void> {
    while (isWanted()) {
      const rows = shown()
      // Or nobody would ever hear of those at the end who always opens a client before that.
      const unknown = rows.filter(({ id }) => !isKnown(id))
      const order = [...rows.slice(0, SCREENFUL), ...unknown, ...rows, ...clients]
      const next = order.find(({ id }) => unread.has(id))
      if (!next) return
      unread.delete(next.id)
      const details = await loadClientDetails(next.id, isWanted).catch(() => null)
      if (details && isWanted()) onDetails(next.id, details)
    }
  }

  await Promise.all(Array.from({ length: CLIENTS_AT_ONCE }, readOn))
}
