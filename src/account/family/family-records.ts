const FAMILY_RELATIONS = ['mother', 'father', 'grandparent', 'sibling', 'carer', 'other'] as const
export type FamilyRelation = (typeof FAMILY_RELATIONS)[number]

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
interface FamilyInvitation {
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

const fieldsOf = (value: unknown): Record<string, unknown> =>
  typeof value === 'object' && value !== null ? (value as Record<string, unknown>) : {}

export const textOf = (value: unknown): string | null =>
  typeof value === 'string' && value.trim() ? value : null

/** Null for a record without its ids: nobody could do anything with it. */
export function readMember(value: unknown): FamilyMember | null {
  const fields = fieldsOf(value)
  const memberId = textOf(fields.memberId)
  const uid = textOf(fields.uid)
  if (!memberId || !uid) return null
  const { status } = fields
  return {
    memberId,
    uid,
    label: textOf(fields.label) ?? '',
    relation: FAMILY_RELATIONS.find((relation) => relation === fields.relation) ?? null,
    displayName: textOf(fields.displayName),
    username: textOf(fields.username),
    status: status === 'active' || status === 'removed' ? status : 'invited',
    createdAt: textOf(fields.createdAt) ?? '',
    acceptedAt: textOf(fields.acceptedAt),
  }
}

function readInvitation(value: unknown): FamilyInvitation | null {
  const fields = fieldsOf(value)
  const invitationId = textOf(fields.invitationId)
  const fromUid = textOf(fields.fromUid)
  if (!invitationId || !fromUid) return null
  return {
    invitationId,
    fromUid,
    fromDisplayName: textOf(fields.fromDisplayName),
    fromUsername: textOf(fields.fromUsername),
    createdAt: textOf(fields.createdAt) ?? '',
    expiresAt: textOf(fields.expiresAt) ?? '',
  }
}

function readAll<Entry>(value: unknown, read: (entry: unknown) => Entry | null): Entry[] {
  if (!Array.isArray(value)) return []
  return value.map(read).filter((entry): entry is Entry => entry !== null)
}

export function readFamilyMembersList(value: unknown): FamilyMembersList {
  const { members, invitations } = fieldsOf(value)
  return {
    members: readAll(members, readMember),
    invitations: readAll(invitations, readInvitation),
  }
}
