import type { Account } from './accounts.ts'
import type { Fault } from './faults.ts'
import type { Ground } from './ground.ts'
import type { Route } from './router.ts'
import type { Handler, Presence, Sockets } from './sockets.ts'
import type { StaffStep } from './staff.ts'

/** What a service's part of the driver works with, beside the ground. */
export interface DriverTools {
  sockets: Sockets
  fault(fault: Fault): void
  /** The account with this phone number; throws when there is none. */
  person(phone: string): Account
}

/**
 * All that the lab needs to know of a service. Return it with `satisfies Service`: a declared
 * return type would hide from tests what its part of the driver offers.
 */
export interface Service {
  /** What the addresses of its routes follow. */
  base: string
  /** The tables it keeps. */
  schema?: string
  /** Writes what people find on the first day. Its code and data lie in the service's `seed/`. */
  seed?(ground: Ground): void
  routes: Route[]
  /** What clients may say to it over sockets. */
  handlers?: Handler[]
  /** Hears of every socket that opens or closes. */
  watch?: Presence
  /** What it adds to `lab.driver`. */
  driver?(tools: DriverTools): object
  /** What waits for the people who run the real service. */
  staff?: StaffStep[]
  /** Lets go of what it holds beside tables and timers. */
  close?(): void
}
