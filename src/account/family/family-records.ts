import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { fieldsOf, listOf, nonBlankTextOrNull, oneOf } from '#lib/readers.ts'

export const FAMILY_RELATIONS = [
  'mother',
  'father',
  'grandparent',
  'sibling',
  'carer',
  'other',
] as const
export type FamilyRelation = (typeof FAMILY_RELATIONS)[number]

/** The service takes no longer label. */
export const FAMILY_LABEL_MAX = 40

/** Somebody to whom the assistant carries messages, once they have accepted. */
export interface FamilyMember {
  memberId: string
  uid: string
  /** What the signed-in person calls them, and the assistant listens for. */
  label: string
  relation: FamilyRelation | null
  displayName: string | null
  username: string | null
  status: 'invited' | 'active' | 'removed'
  createdAt: string
  acceptedAt: string | null
}

/** Somebody asks to add the signed-in person. */
export interface FamilyInvitation {
  invitationId: string
  fromUid: string
  fromDisplayName: string | null
  fromUsername: string | null
  createdAt: string
  expiresAt: string
}

export interface FamilyMembersList {
  members: FamilyMember[]
  invitations: FamilyInvitation[]
}

/** Who is invited or has accepted. The service may also list those who were removed. */
export function currentMembers({ members }: FamilyMembersList): FamilyMember[] {
  return members.filter(({ status }) => status !== 'removed')
}

/** Null for a record without its ids: nobody could do anything with it. */
export function readMember(value: unknown): FamilyMember | null {
  const fields = fieldsOf(value)
  const memberId = nonBlankTextOrNull(fields.memberId)
  const uid = nonBlankTextOrNull(fields.uid)
  if (!memberId || !uid) return null
  const { status } = fields
  return {
    memberId,
    uid,
    label: withoutDirectionOverrides(nonBlankTextOrNull(fields.label) ?? ''),
    relation: oneOf(FAMILY_RELATIONS, fields.relation),
    displayName: nonBlankTextOrNull(fields.displayName),
    username: nonBlankTextOrNull(fields.username),
    status: status === 'active' || status === 'removed' ? status : 'invited',
    createdAt: nonBlankTextOrNull(fields.createdAt) ?? '',
    acceptedAt: nonBlankTextOrNull(fields.acceptedAt),
  }
}

function readInvitation(value: unknown): FamilyInvitation | null {
  const fields = fieldsOf(value)
  const invitationId = nonBlankTextOrNull(fields.invitationId)
  const fromUid = nonBlankTextOrNull(fields.fromUid)
  if (!invitationId || !fromUid) return null
  return {
    invitationId,
    fromUid,
    fromDisplayName: nonBlankTextOrNull(fields.fromDisplayName),
    fromUsername: nonBlankTextOrNull(fields.fromUsername),
    createdAt: nonBlankTextOrNull(fields.createdAt) ?? '',
    expiresAt: nonBlankTextOrNull(fields.expiresAt) ?? '',
  }
}

export function readFamilyMembersList(value: unknown): FamilyMembersList {
  const { members, invitations } = fieldsOf(value)
  return {
    members: listOf(members, readMember),
    invitations: listOf(invitations, readInvitation),
  }
}
