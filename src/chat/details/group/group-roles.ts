import type { Conversation } from '#core/records/conversation.ts'

export type GroupRole = 'owner' | 'admin' | 'member'

type Roles = Pick<Conversation, 'ownerId' | 'admins'>
type Members = Roles & Pick<Conversation, 'participants'>

export function groupRoleOf({ ownerId, admins = [] }: Roles, userId: string): GroupRole {
  if (userId === ownerId) return 'owner'
  return admins.includes(userId) ? 'admin' : 'member'
}

/** Whether somebody is an admin of a group; its owner is one, too. */
export function isGroupAdmin(group: Roles, userId: string | null): boolean {
  return userId !== null && groupRoleOf(group, userId) !== 'member'
}

export function otherParticipants({ participants }: Members, userId: string | null) {
  return participants.filter((person) => person.userId !== userId)
}

/** Whether nobody could look after the group once this person is gone. */
export function isLastAdmin(group: Members, userId: string | null): boolean {
  const others = otherParticipants(group, userId)
  return (
    isGroupAdmin(group, userId) &&
    others.length > 0 &&
    !others.some((person) => isGroupAdmin(group, person.userId))
  )
}

/** What one member may do about another. */
export interface MemberRights {
  makeAdmin: boolean
  removeAdmin: boolean
  remove: boolean
}

/** Nobody acts on the owner or on themselves, and only the owner on admins. */
export function memberRights(group: Roles, ownUserId: string | null, userId: string): MemberRights {
  const ownRole = ownUserId === null ? 'member' : groupRoleOf(group, ownUserId)
  const role = groupRoleOf(group, userId)
  const isOther = userId !== ownUserId
  const isOwner = ownRole === 'owner'
  const isOverMember = isOther && ownRole !== 'member' && role === 'member'
  const isOverAdmin = isOther && isOwner && role === 'admin'
  return { makeAdmin: isOverMember, removeAdmin: isOverAdmin, remove: isOverMember || isOverAdmin }
}
