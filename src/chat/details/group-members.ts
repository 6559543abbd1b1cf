import { contactDisplayName, contactUsername } from '#core/people/contact-names.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import type { Conversation, ConversationParticipant } from '#core/records/conversation.ts'
import { textSearch } from '#lib/text-search.ts'
import { type GroupRole, groupRoleOf } from './group-roles.ts'

export interface GroupMember {
  person: ConversationParticipant
  role: GroupRole
  name: string
  username: string | undefined
  /** Where a search looks. */
  searchText: string
}

const RANKS = { owner: 0, admin: 1, member: 2 }
const names = new Intl.Collator()

/** The own name is known from the account, which the group may not have heard from lately. */
export function memberName({ userId, name }: ConversationParticipant, ownName?: string): string {
  return displayNameFor({ userId, name: ownName || name || contactDisplayName(userId) })
}

/** Who is in a group: its owner, the other admins, and everybody else, each by name. */
export function groupMembers(
  conversation: Conversation,
  ownUserId: string | null,
  ownName: string,
): GroupMember[] {
  return conversation.participants
    .map((person) => {
      const isMe = person.userId === ownUserId
      const name = memberName(person, isMe ? ownName : undefined)
      const username = contactUsername(person.userId)
      const role = groupRoleOf(conversation, person.userId)
      // A line break, since nobody types one: no search finds the end of one and the start of the other.
      const searchText = `${name}\n${username ?? ''}`
      return { person, role, name, username, searchText }
    })
    .sort((a, b) => RANKS[a.role] - RANKS[b.role] || names.compare(a.name, b.name))
}

export function membersMatching(members: readonly GroupMember[], query: string) {
  const matches = textSearch(query.trim())
  return members.filter(({ searchText }) => matches(searchText))
}
