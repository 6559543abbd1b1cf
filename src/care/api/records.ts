import { type ChildRef, childRefFor, type Person } from '#account/child/records.ts'
import { displayNameOf } from '#journey/person.ts'

/** The levels of access, in the order in which they are offered. */
export const CARE_LEVELS = ['confirm', 'log', 'read'] as const

// The most that the service accepts.
export const CARE_BRANCHES_MAX = 20
export const CARE_LABEL_MAX = 40
export const CARE_CHILD_NAME_MAX = 80

/** "read" shows the growth path; "log" also allows to record practice, and "confirm" to confirm steps as well. */
export type CareLevel = (typeof CARE_LEVELS)[number]

/** What a practitioner may see and do on one child. It is fixed when the connection is made. */
export interface CareAccess {
  level: CareLevel
  /** Keys of the skills map. Empty means every branch, unlike in a skills profile. */
  branches: readonly string[]
  /** The name under which the practitioner's entries appear on the growth path. */
  label: string | null
}

export const DEFAULT_CARE_ACCESS: CareAccess = { level: 'confirm', branches: [], label: null }

export function allowsTheSame(one: CareAccess, other: CareAccess): boolean {
  return (
    one.level === other.level &&
    one.branches.length === other.branches.length &&
    one.branches.every((key) => other.branches.includes(key))
  )
}

export interface CareChild {
  childRef: ChildRef
  displayName: string
}

export function careChildOf(person: Pick<Person, 'id' | 'firstName' | 'preferredName'>): CareChild {
  return { childRef: childRefFor(person.id), displayName: displayNameOf(person) }
}

/** A practitioner as a family sees them. */
export interface CarePractitioner {
  uid: string
  displayName: string | null
  /** The key of a specialty, or their own words. */
  profession: string | null
  verified?: true
}

/** A code that was issued. That of a practitioner has neither child nor access. */
export interface CareInvite {
  id: string
  issuedBy: 'family' | 'practitioner'
  code: string | null
  childRef: string | null
  childDisplayName: string | null
  access: CareAccess | null
  status: 'open' | 'redeemed' | 'cancelled' | 'expired'
  expiresAt: string
  createdAt: string
}

export interface CareConnection {
  id: string
  /** Whether it was made by a code, or came with the family's connection to a centre. */
  kind: 'invite' | 'clinic'
  status: 'active' | 'ended'
  childRef: string
  childDisplayName: string | null
  access: CareAccess
  startedAt: string
  endedAt: string | null
  endReason: 'revoked_by_family' | 'left_by_practitioner' | 'clinic_link_ended' | null
  practitioner: CarePractitioner | null
}

/** What a family learns from a practitioner's code before accepting it. */
export interface CareInvitePreview {
  practitioner: CarePractitioner
  expiresAt: string
}

/** What a practitioner learns from a family's code before redeeming it. */
export interface CareInviteOffer {
  childDisplayName: string
  access: CareAccess
  expiresAt: string
}
