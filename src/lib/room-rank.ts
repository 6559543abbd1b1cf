// Who may act on whom in a room. These only decide what is offered: the service has the last word.

type Role = string | null | undefined

/** "company" is Quorel's own staff. */
const STAFF_ROLES = ['host', 'cohost', 'moderator', 'company'] as const
export type RoomStaffRole = (typeof STAFF_ROLES)[number]

export function isRoomStaffRole(role: Role): role is RoomStaffRole {
  return STAFF_ROLES.some((staff) => staff === role)
}

export function canManageCohosts(role: Role): boolean {
  return role === 'host' || role === 'company'
}

/** Whether somebody manages bans, the room's controls and its moderators. */
export function isFullStaff(role: Role): boolean {
  return canManageCohosts(role) || role === 'cohost'
}

export function canModerateMember(actor: Role, target: Role): boolean {
  if (!target) return true
  if (target === 'host') return false
  return canManageCohosts(actor) || (actor === 'cohost' && target !== 'cohost')
}

export function canModerateMessageSender(actor: Role, sender: Role): boolean {
  return Boolean(actor) && sender !== 'company' && canModerateMember(actor, sender)
}
