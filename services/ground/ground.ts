import { type Accounts, createAccounts, type LegalVersions } from './accounts.ts'
import type { Clock } from './clock.ts'
import { type Connections, createConnections } from './connections.ts'
import type { Database } from './database.ts'
import type { Random } from './random.ts'
import { createRoomKeepers, type RoomKeepers } from './room-keepers.ts'
import { createTokens, type Tokens } from './tokens.ts'

/** The features that a deployment offers, as `/config.js` tells the client. */
export interface Switches {
  lumeth: boolean
  assistantShell: boolean
  rooms: boolean
  familyMembers: boolean
  skills: boolean
  showDevOtp: boolean
}

/** What a deployment decides; a test may change it at any moment. */
export interface Settings {
  switches: Switches
  /** The published versions, or null while the legal service is off. */
  legal: LegalVersions | null
  /** Whether practitioners need a licence number. */
  licenceRequired: boolean
  /** Where browsers send sound and pictures; null while the lab is on no network. */
  mediaHosts: string[] | null
}

/** What every service stands on. */
export interface Ground {
  db: Database
  clock: Clock
  random: Random
  settings: Settings
  accounts: Accounts
  tokens: Tokens
  connections: Connections
  roomKeepers: RoomKeepers
  /** Runs something later, unless the lab is closed before. */
  after(delayMs: number, run: () => void): void
  /** Forgets all that was to run later. */
  stop(): void
}

export function createGround(
  db: Database,
  clock: Clock,
  random: Random,
  settings: Settings,
): Ground {
  const accounts = createAccounts(db, clock, random)
  const tokens = createTokens(db, clock, random, accounts)
  const timers = new Set<unknown>()
  return {
    db,
    clock,
    random,
    settings,
    accounts,
    tokens,
    connections: createConnections(),
    roomKeepers: createRoomKeepers(),
    after(delayMs, run) {
      const timer = clock.setTimeout(() => {
        timers.delete(timer)
        run()
      }, delayMs)
      timers.add(timer)
    },
    stop() {
      for (const timer of timers) clock.clearTimeout(timer)
    },
  }
}
