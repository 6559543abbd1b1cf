import { contactUsername } from '#core/people/contact-names.ts'
import type { Conversation, ConversationParticipant } from '#core/records/conversation.ts'
import { textSearch } from '#lib/text-search.ts'
import { memberName } from '../../people/member-name.ts'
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

/** Who is in a group: its owner, the other admins, and everybody else, each by name. */
export function groupMembers(
  conversation: Conversation,
  ownUserId: string | null,
  ownName: string,
): GroupMember[] {
  return conversation.participants
    .map((person) => {
      // The own name is known from the account, which the group may not have heard from lately.
      const isMe = person.userId === ownUserId
      const name = memberName(isMe && ownName ? { ...person, name: ownName } : person)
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
