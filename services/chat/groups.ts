/*
 * Builds the socket handlers through which groups and channels are founded, changed, joined, left
 * and ended. The usual path is to check the caller's role and the request, change the store, write
 * a system message where membership changes, and answer through tell, which also informs the
 * members. Checks come before the first write, so a refused request leaves nothing half done.
 * Where people are put out, the event goes out while they are still members, and their sockets are
 * cut off from the conversation afterwards.
 */
import { flag, listOf, Malformed, nullable, optional, text, wholeNumber } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { type Handler, signal } from '../ground/sockets.ts'
import { isBlockBetween, personOf } from '../people/service.ts'
import type { Messages } from './messages.ts'
import { type ChatStore, type Conversation, forbidden, type Member, refused } from './store.ts'
import type { ChatWire } from './wire.ts'

/**
 * Counted without the founder, so the smallest group has three people. Channels have no such
 * minimum.
 */
const FEWEST_OTHERS = 2
/**
 * Counts everybody, the founder included, and applies where a conversation has no memberLimit of
 * its own.
 */
const MOST_MEMBERS = 100
const MOST_ADMINS = 10
const LONGEST_NAME = 40

/**
 * Undefined and null differ in an update: a picture left out stays as it was, while null takes it
 * away. On founding, both end as null.
 */
const picture = optional(nullable(text(/^(att:|https?:\/\/).+$/, 'must be a stored picture')))
const people = listOf(text(), 1000)
const ofConversation = { conversationId: text() }
const ofMember = { conversationId: text(), userId: text() }

/** Founding groups and channels, and deciding who is in them and what they may do. */
export function createGroups(
  ground: Ground,
  store: ChatStore,
  wire: ChatWire,
  messages: Messages,
): Handler[] {
  const { connections } = ground

  // Measures the name without the spaces at its ends, so 40 characters pass and 41 do not. It
  // changes nothing in the title itself.
  function checkName(title: string): void {
    if (title.trim().length > LONGEST_NAME) throw refused('NAME_TOO_LONG', 'The name is too long')
  }

  // Throws at the first person who is unknown or in a block with uid. Callers run it before they
  // write anything, or a refusal halfway would leave some people joined.
  function checkNewcomers(uid: string, newcomers: string[]): void {
    for (const each of newcomers) {
      if (!personOf(ground, each)) throw new Malformed('participants', `has nobody called ${each}`)
      if (isBlockBetween(ground, uid, each)) throw refused('BLOCKED', 'One has blocked the other')
    }
  }

  /** What the members of a group may do is decided here; nobody decides about a direct chat. */
  function asAdmin(conversationId: string, uid: string) {
    const { conversation, member } = store.enter(conversationId, uid)
    // A direct chat is refused whatever the member row says. The conversation goes back to the
    // caller, who may need its ownerId or memberLimit for further checks.
    if (conversation.type === 'direct' || !member.isAdmin) throw forbidden('Only admins do this')
    return conversation
  }

  function memberOf({ id }: Conversation, uid: string): Member {
    const member = store.memberOf(id, uid)
    // Somebody who left keeps a row with leftAt set, so finding a row does not yet prove
    // membership.
    if (!member || member.leftAt !== null) throw new Malformed('userId', 'is no member')
    return member
  }

  /** The answer to whoever changed something, and word of it to all members. */
  function tell(conversationId: string, uid: string, event: string, more: object = {}) {
    wire.toMembers(conversationId, event, more)
    const described = wire.describeConversation(conversationId, uid)
    return { ok: true, conversation: { id: conversationId, ...described } }
  }

  function record(conversationId: string, actorId: string, event: string, targetIds?: string[]) {
    // JSON drops targetIds when it is undefined, so the body for a founding holds event and
    // actorId alone. The type 'system' makes write skip notices and pushes.
    const body = JSON.stringify({ event, actorId, targetIds })
    messages.write({ conversationId, senderId: actorId, type: 'system', body })
  }

  /** Whoever is out hears nothing of the group any more. */
  function silence(conversationId: string, uid: string): void {
    for (const { topics } of connections.of('/chat-v2', uid)) topics.delete(conversationId)
  }

  function found(
    type: 'group' | 'channel',
    uid: string,
    given: { participants: string[]; title: string } & Partial<Conversation>,
  ) {
    const { participants, ...rest } = given
    // Duplicates and the founder go, since the list given to store.create begins with uid anyway.
    // From founder a and participants b, b, a, c there remain b and c, just enough for a group.
    const others = [...new Set(participants)].filter((other) => other !== uid)
    checkName(rest.title)
    if (type === 'group' && others.length < FEWEST_OTHERS) {
      throw refused('GROUP_TOO_SMALL', 'A group needs more people')
    }
    // The founder takes a place too, hence >=: with a limit of 100, 99 others fit and 100 do not.
    // A channel's null limit falls back to MOST_MEMBERS.
    if (others.length >= (rest.memberLimit ?? MOST_MEMBERS)) {
      throw refused('MEMBER_LIMIT', 'These are too many people')
    }
    checkNewcomers(uid, others)
    const { id } = store.create({ type, ownerId: uid, ...rest }, [uid, ...others])
    record(id, uid, 'group-created')
    return tell(id, uid, 'chat:conversation')
  }

  function setAdmin(conversationId: string, callerUid: string, uid: string, isAdmin: 0 | 1) {
    const conversation = asAdmin(conversationId, callerUid)
    const member = memberOf(conversation, uid)
    // Any admin may give the role, but only the owner takes it away, and not from themselves, so
    // the owner cannot lose it here.
    if (!isAdmin && (callerUid !== conversation.ownerId || uid === callerUid)) {
      throw forbidden('Only the owner takes this role from others')
    }
    const admins = store.membersOf(conversationId).filter((each) => each.isAdmin)
    if (isAdmin && admins.length >= MOST_ADMINS) {
      throw refused('ADMIN_LIMIT', 'There are enough admins')
    }
    store.changeMember(member, { isAdmin })
    const event = isAdmin ? 'chat:admin-added' : 'chat:admin-removed'
    return tell(conversationId, callerUid, event, { userId: uid })
  }

  return [
    signal(
      '/chat-v2',
      'chat:create-group',
      {
        title: text(),
        participants: people,
        avatarUrl: picture,
        coverUrl: picture,
        adminOnlyMessages: flag,
        isPublic: flag,
      },
      ({ caller, body: { adminOnlyMessages, isPublic, avatarUrl, coverUrl, ...body } }) =>
        found('group', caller.uid, {
          ...body,
          avatarUrl: avatarUrl ?? null,
          coverUrl: coverUrl ?? null,
          adminOnlyMessages: Number(adminOnlyMessages),
          isPublic: Number(isPublic),
        }),
    ),

    signal(
      '/chat-v2',
      'chat:create-channel',
      {
        title: text(),
        participants: people,
        avatarUrl: picture,
        adminOnlyMessages: flag,
        isPublic: flag,
        channelParticipantLimit: optional(wholeNumber(1, 100_000)),
      },
      ({ caller, body }) =>
        found('channel', caller.uid, {
          title: body.title,
          participants: body.participants,
          avatarUrl: body.avatarUrl ?? null,
          adminOnlyMessages: Number(body.adminOnlyMessages),
          isPublic: Number(body.isPublic),
          memberLimit: body.channelParticipantLimit ?? null,
        }),
    ),

    signal(
      '/chat-v2',
      'chat:update-conversation',
      {
        ...ofConversation,
        title: optional(text()),
        avatarUrl: picture,
        coverUrl: picture,
        isPublic: optional(flag),
      },
      ({ caller: { uid }, body: { conversationId, isPublic, ...pictures } }) => {
        asAdmin(conversationId, uid)
        checkName(pictures.title ?? '')
        const given = {
          ...pictures,
          isPublic: isPublic === undefined ? undefined : Number(isPublic),
        }
        // Only fields that were sent reach the store: undefined is dropped, while null and 0 are
        // kept. A request with just isPublic false sets it to 0 and touches nothing else; one with
        // only the id is refused.
        const changes = Object.entries(given).filter(([, value]) => value !== undefined)
        if (changes.length === 0) throw new Malformed('body', 'changes nothing')
        store.change(conversationId, Object.fromEntries(changes))
        return tell(conversationId, uid, 'chat:conversation')
      },
    ),

    signal(
      '/chat-v2',
      'chat:update-admin-only-messages',
      { ...ofConversation, adminOnlyMessages: flag },
      ({ caller: { uid }, body: { conversationId, adminOnlyMessages } }) => {
        asAdmin(conversationId, uid)
        store.change(conversationId, { adminOnlyMessages: Number(adminOnlyMessages) })
        const event = 'chat:admin-only-messages-updated'
        return tell(conversationId, uid, event, { adminOnlyMessages })
      },
    ),

    signal(
      '/chat-v2',
      'chat:add-participants',
      { ...ofConversation, participants: people },
      ({ caller: { uid }, body: { conversationId, participants } }) => {
        const { memberLimit } = asAdmin(conversationId, uid)
        const present = store.membersOf(conversationId).map((member) => member.uid)
        const newcomers = [...new Set(participants)].filter((each) => !present.includes(each))
        if (newcomers.length === 0) throw new Malformed('participants', 'are all members already')
        // The caller is already counted in present, hence > here and >= in found: 98 members and 2
        // newcomers make 100 and pass, a third newcomer does not.
        if (present.length + newcomers.length > (memberLimit ?? MOST_MEMBERS)) {
          throw refused('MEMBER_LIMIT', 'These are too many people')
        }
        checkNewcomers(uid, newcomers)
        // Joining comes before the record and the event, so that the newcomers are among the
        // members who are told.
        for (const each of newcomers) store.join(conversationId, each)
        record(conversationId, uid, 'member-added', newcomers)
        return tell(conversationId, uid, 'chat:participants-added', { participants: newcomers })
      },
    ),

    signal(
      '/chat-v2',
      'chat:remove-user',
      ofMember,
      ({ caller, body: { conversationId, userId } }) => {
        const conversation = asAdmin(conversationId, caller.uid)
        const member = memberOf(conversation, userId)
        const isOwner = caller.uid === conversation.ownerId
        // Callers cannot remove themselves here, because leaving has its own handler, which sees
        // to a successor.
        if (userId === caller.uid || userId === conversation.ownerId) {
          throw forbidden('The owner stays, and others leave by themselves')
        }
        if (member.isAdmin && !isOwner) throw forbidden('Only the owner removes admins')
        // The one who goes hears it too.
        wire.toMembers(conversationId, 'chat:user-removed', { userId })
        // Membership and topics end before the record is written, so the system message about the
        // removal no longer goes to the person removed.
        store.removeMember(member)
        silence(conversationId, userId)
        record(conversationId, caller.uid, 'member-removed', [userId])
        return tell(conversationId, caller.uid, 'chat:conversation')
      },
    ),

    signal('/chat-v2', 'chat:add-admin', ofMember, ({ caller, body }) =>
      setAdmin(body.conversationId, caller.uid, body.userId, 1),
    ),

    signal('/chat-v2', 'chat:remove-admin', ofMember, ({ caller, body }) =>
      setAdmin(body.conversationId, caller.uid, body.userId, 0),
    ),

    signal(
      '/chat-v2',
      'chat:leave-conversation',
      { ...ofConversation, successorId: optional(text()) },
      ({ caller: { uid }, body: { conversationId, successorId } }) => {
        const { conversation, member } = store.enter(conversationId, uid)
        if (conversation.type === 'direct') throw forbidden('Nobody leaves a direct conversation')
        const others = store.membersOf(conversationId).filter((each) => each.uid !== uid)
        // A named successor must be a present member; without a name the first other admin is
        // taken, and if there is none, heir stays undefined. An ordinary member can leave without
        // an heir, an admin cannot.
        const heir = successorId
          ? memberOf(conversation, successorId)
          : others.find(({ isAdmin }) => isAdmin)
        if (member.isAdmin && !heir) throw forbidden('Somebody must take over')
        if (heir) store.changeMember(heir, { isAdmin: 1 })
        // Ownership moves on before the leaver's row is closed, so the conversation is not left
        // with an owner who has gone.
        if (heir && conversation.ownerId === uid)
          store.change(conversationId, { ownerId: heir.uid })
        record(conversationId, uid, 'member-left')
        // Read again after record, because the notice of leaving has just been added. If lastSeq
        // was 41 and the notice took 42, leftSeq becomes 42 and covers the notice too.
        const leftSeq = store.find(conversationId)?.lastSeq ?? null
        store.changeMember(member, { isAdmin: 0, leftAt: ground.clock.now(), leftSeq })
        silence(conversationId, uid)
        return tell(conversationId, uid, 'chat:user-removed', { userId: uid })
      },
    ),

    signal(
      '/chat-v2',
      'chat:deactivate-conversation',
      ofConversation,
      ({ caller: { uid }, body: { conversationId } }) => {
        const { ownerId } = asAdmin(conversationId, uid)
        if (ownerId !== uid) throw forbidden('Only the owner ends a group')
        // Told and described while the members are still there; after the loop nobody would be
        // left to hear it. The loop removes the owner like everybody else.
        const answer = tell(conversationId, uid, 'chat:conversation')
        for (const member of store.membersOf(conversationId)) {
          store.removeMember(member)
          silence(conversationId, member.uid)
        }
        return answer
      },
    ),
  ]
}
