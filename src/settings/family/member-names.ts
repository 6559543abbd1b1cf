import type { FamilyInvitation, FamilyMember } from '#account/family/family-records.ts'
import { displayNameFor } from '#core/people/display-name.ts'

export function invitationSenderName(invitation: FamilyInvitation): string {
  const { fromDisplayName, fromUsername, fromUid } = invitation
  return displayNameFor({ name: fromDisplayName ?? fromUsername ?? '', userId: fromUid })
}

export function memberDisplayName({ displayName, uid }: FamilyMember): string | null {
  return displayName && displayNameFor({ name: displayName, userId: uid })
}

/** One letter of a Persian name: two would join into a word. */
export function familyMemberInitials(name: string): string {
  const [word = '', nextWord] = name.trim().split(/\s+/)
  const [first = '', second = ''] = word
  if (/[\u0600-\u06ff]/.test(first)) return first
  return (first + (nextWord ? [...nextWord][0] : second)).toUpperCase()
}
