import { type ChildRef, childRefFor, type Person } from '#account/child/records.ts'
import { displayNameOf } from '#journey/person.ts'
import { trimmedName } from '#lib/direction-overrides.ts'
import { type Fields, fieldsOf, flagOf, nonBlankTextOrNull, oneOf, textsOf } from '#lib/readers.ts'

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

const END_REASONS = ['revoked_by_family', 'left_by_practitioner', 'clinic_link_ended'] as const

function accessOf(reply: Fields): CareAccess | null {
  const level = oneOf(CARE_LEVELS, reply.level)
  return level && { level, branches: textsOf(reply.branches), label: trimmedName(reply.label) }
}

/** A practitioner as a family sees them. */
export type CarePractitioner = NonNullable<ReturnType<typeof practitionerOf>>

function practitionerOf(reply: Fields) {
  const practitioner = fieldsOf(reply.practitioner)
  const uid = nonBlankTextOrNull(practitioner.uid)
  if (!uid) return null
  return {
    uid,
    displayName: trimmedName(practitioner.displayName),
    /** The key of a specialty, or their own words. */
    profession: trimmedName(practitioner.profession),
    ...(flagOf(reply.practitionerVerified) && { verified: true as const }),
  }
}

/** A code that was issued. That of a practitioner has neither child nor access. */
export type CareInvite = NonNullable<ReturnType<typeof normaliseInvite>>

export function normaliseInvite(raw: unknown) {
  const reply = fieldsOf(raw)
  const id = nonBlankTextOrNull(reply.id)
  const issuedBy = oneOf(['family', 'practitioner'], reply.issuedBy)
  const status = oneOf(['open', 'redeemed', 'cancelled', 'expired'], reply.status)
  const expiresAt = nonBlankTextOrNull(reply.expiresAt)
  if (!id || !issuedBy || !status || !expiresAt) return null
  return {
    id,
    issuedBy,
    code: nonBlankTextOrNull(reply.code),
    childRef: nonBlankTextOrNull(reply.childRef),
    childDisplayName: trimmedName(reply.childDisplayName),
    access: accessOf(reply),
    status,
    expiresAt,
    createdAt: nonBlankTextOrNull(reply.createdAt) ?? expiresAt,
  }
}

export type CareConnection = NonNullable<ReturnType<typeof normaliseConnection>>

export function normaliseConnection(raw: unknown) {
  const reply = fieldsOf(raw)
  // A scope makes it a connection of another sort, of which these screens know nothing.
  if (reply.scope !== undefined && reply.scope !== null) return null
  const id = nonBlankTextOrNull(reply.id)
  const kind = oneOf(['invite', 'clinic'], reply.kind)
  const status = oneOf(['active', 'ended'], reply.status)
  const childRef = nonBlankTextOrNull(reply.childRef)
  const access = accessOf(reply)
  const startedAt = nonBlankTextOrNull(reply.startedAt)
  if (!id || !kind || !status || !childRef || !access || !startedAt) return null
  return {
    id,
    /** Whether it was made by a code, or came with the family's connection to a centre. */
    kind,
    status,
    childRef,
    childDisplayName: trimmedName(reply.childDisplayName),
    access,
    startedAt,
    endedAt: nonBlankTextOrNull(reply.endedAt),
    endReason: oneOf(END_REASONS, reply.endReason),
    practitioner: practitionerOf(reply),
  }
}

/** What a family learns from a practitioner's code before accepting it. */
export function normalisePreview(raw: unknown) {
  const reply = fieldsOf(raw)
  const practitioner = practitionerOf(reply)
  const expiresAt = nonBlankTextOrNull(reply.expiresAt)
  return practitioner && expiresAt ? { practitioner, expiresAt } : null
}

/** What a practitioner learns from a family's code before redeeming it. */
export type CareInviteOffer = NonNullable<ReturnType<typeof normaliseOffer>>

export function normaliseOffer(raw: unknown) {
  const reply = fieldsOf(raw)
  const childDisplayName = trimmedName(fieldsOf(reply.child).displayName)
  const access = accessOf(reply)
  const expiresAt = nonBlankTextOrNull(reply.expiresAt)
  return childDisplayName && access && expiresAt ? { childDisplayName, access, expiresAt } : null
}
