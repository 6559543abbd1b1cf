import { trimmedName } from '#lib/direction-overrides.ts'
import { type Fields, fieldsOf, flagOf, nonBlankTextOrNull, oneOf, textsOf } from '#lib/readers.ts'
import {
  CARE_LEVELS,
  type CareAccess,
  type CareConnection,
  type CareInvite,
  type CareInviteOffer,
  type CareInvitePreview,
  type CarePractitioner,
} from './records.ts'

const END_REASONS = ['revoked_by_family', 'left_by_practitioner', 'clinic_link_ended'] as const

function accessOf(reply: Fields): CareAccess | null {
  const level = oneOf(CARE_LEVELS, reply.level)
  return level && { level, branches: textsOf(reply.branches), label: trimmedName(reply.label) }
}

function practitionerOf(reply: Fields): CarePractitioner | null {
  const practitioner = fieldsOf(reply.practitioner)
  const uid = nonBlankTextOrNull(practitioner.uid)
  if (!uid) return null
  return {
    uid,
    displayName: trimmedName(practitioner.displayName),
    profession: trimmedName(practitioner.profession),
    ...(flagOf(reply.practitionerVerified) && { verified: true }),
  }
}

export function normaliseInvite(raw: unknown): CareInvite | null {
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

export function normaliseConnection(raw: unknown): CareConnection | null {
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

export function normalisePreview(raw: unknown): CareInvitePreview | null {
  const reply = fieldsOf(raw)
  const practitioner = practitionerOf(reply)
  const expiresAt = nonBlankTextOrNull(reply.expiresAt)
  return practitioner && expiresAt ? { practitioner, expiresAt } : null
}

export function normaliseOffer(raw: unknown): CareInviteOffer | null {
  const reply = fieldsOf(raw)
  const childDisplayName = trimmedName(fieldsOf(reply.child).displayName)
  const access = accessOf(reply)
  const expiresAt = nonBlankTextOrNull(reply.expiresAt)
  return childDisplayName && access && expiresAt ? { childDisplayName, access, expiresAt } : null
}
