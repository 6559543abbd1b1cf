/*
 * Asks the service for a group, and searches the conversation list for it when no id comes back.
 * The ids listed before the first unanswered attempt are kept between calls, and a later call
 * searches once more before it asks again. A group counts as the one asked for when it is not
 * among those ids and has the same title, owner and members.
 */
import type { QueryClient } from '@tanstack/react-query'
import type { Conversation } from '#core/records/conversation.ts'
import { withoutDirectionOverrides } from '#lib/direction-overrides.ts'
import { invalidateConversations } from '#realtime/messages/message-cache.ts'
import type { ChatActionError } from '#realtime/operations/chat-errors.ts'
import type { ConversationAdmin } from '#realtime/people/conversation-admin.ts'
import type { GroupRequest } from './new-chat-request.ts'
import { listedConversations } from './new-pictures.ts'

function isWhatWasAsked(group: Conversation, request: GroupRequest, ownerId: string): boolean {
  // The owner is a participant too: asking for 2 people needs 3 different members here.
  const members = new Set(group.participants.map(({ userId }) => userId))
  return (
    group.type === 'group' &&
    group.title === withoutDirectionOverrides(request.title) &&
    group.ownerId === ownerId &&
    members.size === request.participantIds.length + 1 &&
    request.participantIds.every((id) => members.has(id))
  )
}

/**
 * Makes groups, each once: when the service does not answer, the group may be there all the same.
 * Gives the new group's id, or null while nobody can tell whether there is one.
 */
export function createGroupMaker(
  cache: QueryClient,
  admin: Pick<ConversationAdmin, 'createGroup'>,
): (request: GroupRequest, ownerId: string, isSamePerson: () => boolean) => Promise<string | null> {
  /** What was listed before the attempts that were not answered; null when there were none. */
  let before: ReadonlySet<string> | null = null

  async function findMade(request: GroupRequest, ownerId: string): Promise<string | null> {
    await invalidateConversations(cache)
    const made = listedConversations(cache).find(
      (it) => !before?.has(it.conversationId) && isWhatWasAsked(it, request, ownerId),
    )
    return made?.conversationId ?? null
  }

  async function make(
    request: GroupRequest,
    ownerId: string,
    isSamePerson: () => boolean,
  ): Promise<string | null> {
    const { title, participantIds: participants, adminOnlyMessages, isPublic } = request
    if (before) {
      const made = await findMade(request, ownerId)
      // Once somebody else has signed in, null ends it here, before a group is made in their name.
      if (made || !isSamePerson()) return made
    }
    // Taken before the request, since the group may be listed while its answer is still out. An
    // older set is kept, so that whatever any of the attempts made still counts as new.
    const listed = before ?? new Set(listedConversations(cache).map((it) => it.conversationId))
    try {
      const made = await admin.createGroup({ title, participants, adminOnlyMessages, isPublic })
      if (made?.id) return made.id
    } catch (error) {
      // Another code goes on to the caller as a failure. A timeout, or an answer without an id,
      // leaves the matter open and leads to the search.
      if ((error as ChatActionError).code !== 'ACK_TIMEOUT') throw error
    }
    before = listed
    return findMade(request, ownerId)
  }

  return async (...asked) => {
    const made = await make(...asked)
    if (made) before = null
    return made
  }
}
