import type { ConversationList } from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { rememberContact } from '#core/people/contact-names.ts'
import type { Conversation } from '#core/records/conversation.ts'
import { directConversationId } from '#lib/messages/conversation-ids.ts'
import type { ConversationAdmin } from '#realtime/people/conversation-admin.ts'
import type { PersonMatch } from '#realtime/people/people-directory.ts'
import { createGroupMaker } from './make-group.ts'
import type { CreateChat, DirectChatRequest, GroupRequest } from './new-chat-request.ts'
import { listedConversations, type NewPicturesParts, setNewPictures } from './new-pictures.ts'

interface CreateChatParts extends NewPicturesParts {
  admin: Pick<ConversationAdmin, 'createGroup' | 'updateConversation'>
  recordFriend(userId: string): Promise<void>
  ownUserId(): string | null
  /** Where the person is: the page, and what lies over it. */
  place(): string
  /** Resolves once the conversation is on screen. */
  open(conversationId: string): Promise<void>
  tell: {
    noPeer(): void
    /** The message is empty when the failure has none that could be shown. */
    notCreated(message: string): void
    noPictures(detail: string): void
  }
}

const remember = (person: PersonMatch) => rememberContact(person.uid, person)

/** As much as is known of a group before any list names it. */
function newGroup(
  conversationId: string,
  { title, memberContacts, adminOnlyMessages, isPublic }: GroupRequest,
  ownerId: string,
  madeAt: number,
): Conversation {
  const others = memberContacts.map(({ uid, displayName }) => ({ userId: uid, name: displayName }))
  return {
    conversationId,
    type: 'group',
    title,
    avatarUrl: null,
    participants: [{ userId: ownerId }, ...others],
    latestStartedAt: new Date(madeAt).toISOString(),
    metadata: null,
    batchIds: [],
    totalBatches: 0,
    ownerId,
    admins: [ownerId],
    adminOnlyMessages,
    isPublic,
  }
}

/** Opens direct chats, and makes groups and opens them. A failure is told to the person, never thrown. */
export function createChatCreator(parts: CreateChatParts): CreateChat {
  const { cache, tell } = parts
  const makeGroup = createGroupMaker(cache, parts.admin)

  async function openDirect({ participantIds: [peerId], directContact }: DirectChatRequest) {
    const ownUserId = parts.ownUserId()
    if (!peerId || !ownUserId) {
      tell.noPeer()
      return 'failed'
    }
    if (directContact) {
      remember(directContact)
      void parts.recordFriend(peerId)
    }
    await parts.open(directConversationId(ownUserId, peerId))
    return 'opened'
  }

  /** Puts a new group into the list: the chat can only open what stands there, and no reading is awaited. */
  function list(group: Conversation): void {
    const isListed = listedConversations(cache).some(
      ({ conversationId }) => conversationId === group.conversationId,
    )
    if (isListed) return
    cache.setQueryData<ConversationList>(
      queryKeys.conversations.list(),
      (old) => old && { ...old, conversations: [group, ...old.conversations] },
    )
  }

  /** Makes a group and opens it. Each step takes long enough for somebody else to have signed in. */
  async function openGroup(request: GroupRequest, isSamePerson: () => boolean) {
    request.memberContacts.forEach(remember)
    const ownUserId = parts.ownUserId() ?? ''
    const askedAt = parts.place()
    const conversationId = await makeGroup(request, ownUserId, isSamePerson)
    if (!isSamePerson()) return 'failed'
    if (!conversationId) return 'unanswered'
    if (request.avatarFile || request.coverFile) {
      await setNewPictures(conversationId, request, parts, isSamePerson).catch(
        (error: Error) => isSamePerson() && tell.noPictures(error.message),
      )
    }
    if (!isSamePerson()) return 'failed'
    list(newGroup(conversationId, request, ownUserId, parts.clock.now()))
    void cache.invalidateQueries({ queryKey: queryKeys.conversations.lists() })
    void cache.invalidateQueries({ queryKey: queryKeys.rooms.lists() })
    // Who has gone elsewhere may be writing there: the group waits in the list.
    if (parts.place() !== askedAt) return 'listed'
    await parts.open(conversationId)
    return 'opened'
  }

  return async (request) => {
    const userId = parts.ownUserId()
    const isSamePerson = () => parts.ownUserId() === userId
    try {
      return await (request.type === 'direct'
        ? openDirect(request)
        : openGroup(request, isSamePerson))
    } catch (error) {
      if (isSamePerson()) tell.notCreated((error as Error).message)
      return 'failed'
    }
  }
}
