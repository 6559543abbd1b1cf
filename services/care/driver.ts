import type { PersonaCode } from '../ground/accounts.ts'
import type { Ground } from '../ground/ground.ts'
import type { DriverTools } from '../ground/service.ts'
import { seedProgress } from '../plan/seed/tasks.ts'
import { createSkillsAccess } from '../skills/access.ts'
import {
  type Connection,
  createCareConnections,
  type EndReason,
  isActive,
  LEVELS,
  type Offer,
} from './connections.ts'
import { createCareInvites } from './invites.ts'
import { bornBefore, inventedChild } from './seed/children.ts'

const HOUR_MS = 60 * 60 * 1000

type Access = Partial<Pick<Offer, 'childDisplayName' | 'level' | 'branches' | 'label'>>

/**
 * Codes and connections that come about behind the client's back, past the service's refusals. A
 * child is named by its reference or by the phone number of a guardian.
 */
export function createCareDriver(ground: Ground, { person }: DriverTools) {
  const { clock } = ground
  const access = createSkillsAccess(ground)
  const invites = createCareInvites(ground)
  const connections = createCareConnections(ground)

  function profileOf(child: string) {
    const isPhone = child.startsWith('+')
    const [childRef] = isPhone ? access.childRefsOf({ ...person(child), apc: 'family' }) : [child]
    if (!childRef) throw new Error(`${child} has no child`)
    return access.profileOf(childRef)
  }

  function offerOf(child: string, given: Access): Offer {
    const { childRef, child: found } = profileOf(child)
    return { childRef, childDisplayName: found.firstName, level: 'confirm', branches: [], ...given }
  }

  const clientOf = ({ id, childRef, childDisplayName, level, branches }: Connection) => ({
    connectionId: id,
    profileId: access.profileOf(childRef).id,
    childRef,
    name: childDisplayName,
    level,
    branches,
  })

  return {
    /** A practitioner's connections that stand, or those that have ended; the newest first. */
    clientsOf: (phone: string, status: 'active' | 'ended' = 'active') =>
      connections
        .ofPractitioner(person(phone).uid)
        .filter((one) => isActive(one) === (status === 'active'))
        .map(clientOf),

    /** To confirm on every branch, unless told otherwise. */
    connect(
      phone: string,
      child: string,
      { kind, ...given }: Access & { kind?: Connection['kind'] } = {},
    ) {
      return clientOf(connections.begin(person(phone).uid, offerOf(child, given), { kind }))
    },

    /** Ends all that connects the two. */
    revoke(phone: string, child: string, reason: EndReason = 'revoked_by_family'): void {
      const active = connections
        .between(person(phone).uid, profileOf(child).childRef)
        .filter(isActive)
      if (active.length === 0) throw new Error(`${phone} does not work with ${child}`)
      for (const connection of active) connections.end(connection, reason)
    },

    /** Children without guardians, an hour apart, the newest first; a past gives them steps and tasks. */
    addClients(phone: string, count: number, { withPast = true } = {}) {
      const { uid } = person(phone)
      return Array.from({ length: count }, (_, index) => {
        const { years, ...child } = inventedChild(index)
        const { childRef } = access.addChild({ ...child, dateOfBirth: bornBefore(clock, years) })
        const offer = offerOf(childRef, { level: LEVELS[index % LEVELS.length] })
        const connection = connections.begin(uid, offer, {
          startedAt: clock.now() - index * HOUR_MS,
        })
        if (withPast) seedProgress(ground, childRef, uid, index)
        return clientOf(connection)
      })
    },

    /** A code of this guardian for their child, which a practitioner can redeem. */
    familyCode: (phone: string, given: Access = {}): string =>
      invites.issue(person(phone).uid, 'family', offerOf(phone, given)).code,

    /** A code that a family can accept; also of somebody who is not verified. */
    practitionerCode: (phone: string): string =>
      invites.issue(person(phone).uid, 'practitioner', null).code,

    /** The newest first. */
    openCodes: (phone: string, side: PersonaCode): string[] =>
      invites.openOf(person(phone).uid, side).map(({ code }) => code),

    expireCode(code: string): void {
      const invite = invites.byCode(code)
      if (!invite) throw new Error(`There is no code ${code}`)
      invites.close(invite, 'expired')
    },
  }
}
