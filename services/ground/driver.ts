import type { PersonaCode } from './accounts.ts'
import type { Namespace } from './connections.ts'
import type { Faults } from './faults.ts'
import type { Ground } from './ground.ts'
import type { Service } from './service.ts'
import type { Sockets } from './sockets.ts'
import { letStaffWork } from './staff.ts'

/** The parts of the driver that these services bring, as one type. */
type PartsOf<S> = (
  S extends { driver(...tools: never): infer Part }
    ? (part: Part) => void
    : never
) extends (all: infer All) => void
  ? All
  : never

/** What a test does behind the client's back. People are named by their phone numbers. */
export function createDriver<S extends Service>(
  { accounts, tokens, connections }: Ground,
  services: readonly S[],
  sockets: Sockets,
  faults: Faults,
  restart: (downMs?: number) => void,
) {
  const person = (phone: string) => {
    const account = accounts.byPhone(phone)
    if (!account) throw new Error(`Nobody has the number ${phone}`)
    return account
  }

  const driver = {
    person,

    /** Adds something that goes wrong; of several that fit a call, the oldest hits it. */
    fault: faults.add,

    /** Every connection breaks until the services are up again. */
    restart,

    /** Opens a session on another device, without a code. */
    signIn(phone: string, apc: PersonaCode = 'family') {
      const account = person(phone)
      if (!accounts.personasOf(account.uid).includes(apc)) {
        throw new Error(`${phone} has no persona ${apc}`)
      }
      return { uid: account.uid, ...tokens.issue(account, apc) }
    },

    /** Every access token issued so far is refused from now on, whatever it says about itself. */
    expireAccessTokens: tokens.expireAccessTokens,

    /** The refresh tokens of a person that would still be accepted. */
    liveRefreshTokens: (phone: string) => tokens.liveOf(person(phone).uid),

    revokeRefreshToken: tokens.revoke,

    /** Says something to all open clients of a person that no service here says by itself. */
    tell(phone: string, namespace: Namespace, event: string, payload: object): void {
      for (const connection of connections.of(namespace, person(phone).uid)) {
        connection.send(event, payload)
      }
    },

    /** The sockets of one person, or of everybody, break or are closed by the services. */
    cutSockets: (phone?: string, how: 'broken' | 'ended' = 'broken') =>
      sockets.cut(phone && person(phone).uid, how),

    /** All that waits for staff is done now, with its usual outcome. */
    letStaffWork: () => letStaffWork(services.flatMap(({ staff = [] }) => staff)),
  }

  for (const service of services) {
    const part = service.driver?.({ sockets, person, fault: faults.add }) ?? {}
    const taken = Object.keys(part).find((name) => name in driver)
    if (taken) throw new Error(`Two parts of the driver are called ${taken}`)
    Object.assign(driver, part)
  }
  return driver as typeof driver & PartsOf<S>
}
