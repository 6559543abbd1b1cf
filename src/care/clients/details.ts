import { skillsApi } from '#skills/api/skills-api.ts'
import { pendingTriageBranches } from '#skills/growth/side-reads.ts'
import { type ClientDetails, clientDetailsOf } from './activity.ts'

/** More requests would hold up every other call of the page, and run into their own time limit. */
const REQUESTS_AT_ONCE = 6
/** About as many clients as are on screen without scrolling. */
const SCREENFUL = 10
/** Each client takes three requests: beside one that is slow, the other two still fill the six places. */
const CLIENTS_AT_ONCE = 3

// Counted for the whole page: a new round begins while requests of the last one are still open.
let openRequests = 0
const waiting: (() => void)[] = []

/** Makes a request as soon as few others about clients are open, unless nobody wants its answer by then. */
export async function inTurn<Answer>(request: () => Promise<Answer>, isWanted: () => boolean) {
  if (openRequests < REQUESTS_AT_ONCE) openRequests++
  else await new Promise<void>((go) => waiting.push(go))
  try {
    if (!isWanted()) throw new Error('Nobody waits for this any more')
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
  /** The clients that are listed now, from the top. They go first, and are asked for before every read. */
  shown(): readonly { id: string }[]
  /** Whether an earlier round has read this client's details. */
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
      // They go before the known ones, or whoever soon opens a client would never hear of those at the end.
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
