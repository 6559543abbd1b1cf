/*
 * Runs rooms in which a few people present to the rest. A room is an ordinary conversation in the
 * chat store plus a conference record with its roles and settings, and open joins the two after
 * checking that the caller may enter. The live side reaches these rooms through the keeper
 * registered with ground.roomKeepers, which also hands decisions back to be saved. HTTP routes
 * list, leave and end rooms, socket handlers create, rename and end them, and a staff task invites
 * members who are connected.
 */
import { createMessages } from '../chat/messages.ts'
import { createChatStore, forbidden, notFound } from '../chat/store.ts'
import { createChatWire } from '../chat/wire.ts'
import { BASES } from '../ground/config.ts'
import { listOf, oneOf, optional, text } from '../ground/fields.ts'
import type { Ground } from '../ground/ground.ts'
import { route } from '../ground/router.ts'
import type { Service } from '../ground/service.ts'
import { signal } from '../ground/sockets.ts'
import { roomSignal } from '../live/room-signal.ts'
import { INVITATION, SEEDED_ROOM, seedEvening } from './seed/evening.ts'
import { conferenceOf, conferenceSchema, publicConferenceIds, saveConference } from './store.ts'

const PAGE_SIZE = 20
const OF_ROOM = { bearer: true, params: { id: text() } } as const

/** Conversations that are a stage: hosts and co-hosts send, the other members watch and write. */
export function createConference(ground: Ground) {
  const store = createChatStore(ground)
  const wire = createChatWire(ground, store)
  const messages = createMessages(ground, store, wire)
  // Held in memory for as long as this service object lives, like the count of guests below.
  const invited = new Set<string>()
  let guests = 0

  function open(id: string, uid: string) {
    // Checked before store.enter, so an ordinary conversation is never entered as a room.
    const conference = conferenceOf(ground, id)
    if (!conference) throw notFound()
    return { ...store.enter(id, uid).conversation, ...conference }
  }

  /** To read the list makes nobody a member. */
  function describe(id: string) {
    // An empty array stands for "no room", so that flatMap in the list simply skips it, as it does
    // with a caller's ordinary chats.
    const conversation = store.find(id)
    const conference = conferenceOf(ground, id)
    if (!conversation || !conference) return []
    const { title, avatarUrl } = conversation
    const { host, coHost, links, published_at, ...room } = conference
    // Worked out at each reading and not stored: a room set for an hour from now turns from
    // scheduled to active by itself. No date at all counts as begun.
    const hasBegun = !published_at || Date.parse(published_at) <= ground.clock.now()
    return {
      ...{ conversationId: id, title, avatarUrl, host, coHost, links, published_at },
      status: hasBegun ? 'active' : 'scheduled',
      description: room.summary || null,
      cover_images: room.cover_url ? [room.cover_url] : [],
      allowRaisedHands: room.allowRaisedHands,
      allowComments: room.allowComments,
      isPublic: !room.membersOnly,
    }
  }

  function deactivate(id: string, uid: string): void {
    // The owner alone, even if there are other hosts.
    if (open(id, uid).ownerId !== uid) throw forbidden('Only the owner ends a room')
    // Takes the room off the public list, so that with its members gone as well it appears in
    // nobody's list. The conversation and the record themselves stay.
    saveConference(ground, id, { membersOnly: true })
    // The owner needs no telling that it is gone.
    ground.roomKeepers.dismiss(id, uid)
    for (const member of store.membersOf(id)) store.removeMember(member)
  }

  function found(title: string | null, uid: string, others: string[]): string {
    // The founder may also be among the others; the Set keeps one membership for each person.
    const { id } = store.create({ type: 'room', title, ownerId: uid }, [
      ...new Set([uid, ...others]),
    ])
    // This record is what makes the conversation a conference. Without it the keeper would not
    // claim the room and open would answer that it isn't there.
    saveConference(ground, id, { host: [uid] })
    return id
  }

  // Joins the live rooms to the stored ones. Roles are read from the record at each question, so a
  // change of co-host counts from the next one.
  ground.roomKeepers.add({
    keeps: (id) => conferenceOf(ground, id) !== undefined,
    describe(id, uid) {
      const { type, title, host, coHost, allowRaisedHands } = open(id, uid)
      const memberCount = store.membersOf(id).length
      return { type, title, host, coHost, allowRaisedHands, memberCount }
    },
    admit: open,
    maySend(id, uid) {
      const { host, coHost } = open(id, uid)
      return host.includes(uid) || coHost.includes(uid)
    },
    onDecided(id, { meta: { data: _data, ...meta } = {}, ...rest }) {
      // Lifts the fields of meta to the top level and drops meta.data: `{ meta: { summary: '' },
      // allowComments: false }` is saved as `{ summary: '', allowComments: false }`. Where both
      // have a key, the one outside meta wins.
      saveConference(ground, id, { ...meta, ...rest })
    },
  })

  return {
    base: BASES.apiBaseUrl,
    schema: conferenceSchema,
    seed: seedEvening,
    routes: [
      route(
        'GET',
        '/rooms',
        { bearer: true, query: { status: oneOf('active', 'all'), cursor: optional(text()) } },
        ({ caller: { uid }, query: { status, cursor } }) => {
          // Conversations that the caller has left are filtered out by leftAt; a room among them
          // can still come in through the public ones.
          const own = store
            .conversationsOf(uid)
            .map(({ id }) => id)
            .filter((id) => store.memberOf(id, uid)?.leftAt === null)
          // The caller's own rooms come first, and the Set keeps a public room that is also their
          // own from appearing twice.
          const all = [...new Set([...own, ...publicConferenceIds(ground)])]
            .flatMap(describe)
            .filter((room) => status === 'all' || room.status === status)
          // The page starts after the cursor. Without a cursor, or with one not in the list,
          // findIndex gives -1 and the page starts at 0. With 45 rooms and a cursor at index 19,
          // from is 20 and hasMore is true (40 < 45); the next page starts at 40 and is the last.
          const from = all.findIndex(({ conversationId }) => conversationId === cursor) + 1
          const rooms = all.slice(from, from + PAGE_SIZE)
          const hasMore = from + PAGE_SIZE < all.length
          return { rooms, hasMore, nextCursor: hasMore ? rooms.at(-1)?.conversationId : undefined }
        },
      ),
      route('POST', '/rooms/:id/leave', OF_ROOM, ({ caller, params }) => {
        store.removeMember(store.open(params.id, caller.uid).member)
      }),
      route('POST', '/rooms/:id/deactivate', OF_ROOM, ({ caller, params }) =>
        deactivate(params.id, caller.uid),
      ),
    ],

    handlers: [
      signal(
        '/',
        'chat:create-room',
        { title: optional(text()), participants: optional(listOf(text(), 100)) },
        ({ caller, connection, body: { title = null, participants = [] } }) => {
          const conversationId = found(title, caller.uid, participants)
          // Goes to the connection that asked; the other participants are not told here.
          connection.send('chat:room-created', { conversationId })
        },
      ),
      roomSignal(
        'chat:update-conversation',
        { title: text(), avatarUrl: optional(text()) },
        ({ roomId, connection: { caller }, body }) => {
          // The present avatarUrl is kept for a body that names none, so a new title doesn't wipe
          // the picture.
          const { host, avatarUrl } = open(roomId, caller.uid)
          if (!host.includes(caller.uid)) throw forbidden('Only a host may do this')
          store.change(roomId, { title: body.title, avatarUrl: body.avatarUrl ?? avatarUrl })
          wire.toMembers(roomId, 'chat:conversation', {})
        },
      ),
      roomSignal('chat:deactivate-conversation', {}, ({ roomId, connection }) =>
        deactivate(roomId, connection.caller.uid),
      ),
    ],

    // No list shows these rooms: the way in is the notice of a message.
    staff: [
      {
        isForShow: true,
        // Waiting are members of the seeded room with an open connection to /notifications who
        // haven't been invited yet; with the assistantShell switch on, nobody is.
        waiting: () =>
          store
            .membersOf(SEEDED_ROOM)
            .map(({ uid }) => uid)
            .filter((uid) => !invited.has(uid) && !ground.settings.switches.assistantShell)
            .filter((uid) => ground.connections.of('/notifications', uid).length > 0),
        finish(uid) {
          // Marked before a sender is looked for, so a person is handled once even if no message
          // can be sent.
          invited.add(uid)
          const { host = [], coHost = [] } = conferenceOf(ground, SEEDED_ROOM) ?? {}
          // Nobody is invited by themselves: co-hosts are tried first, then hosts. Parvin, the
          // seeded co-host, hears from Maryam, and the others from Parvin.
          const senderId = [...coHost, ...host].find((leader) => leader !== uid)
          if (senderId) messages.write({ conversationId: SEEDED_ROOM, senderId, body: INVITATION })
        },
      },
    ],

    driver: ({ person }) => ({
      /** The seeded room, or another. */
      conference: (id = SEEDED_ROOM) => ({
        id,
        // Title and number of members come from the chat store, the rest from the conference
        // record.
        facts: () => ({
          ...conferenceOf(ground, id),
          title: store.find(id)?.title,
          memberCount: store.membersOf(id).length,
        }),
        change: (changes: Parameters<typeof saveConference>[2]) =>
          saveConference(ground, id, changes),
        /** So many new people become members. Gives their phone numbers. */
        addGuests: (count: number) =>
          Array.from({ length: count }, () => {
            // The count rises here, and the last name below uses the new value: the first guest is
            // +989350000001 with last name "1". All rooms share the count, so numbers don't
            // repeat.
            const phone = `+98935${String(++guests).padStart(7, '0')}`
            const guest = { phone, firstName: 'مهمان', lastName: String(guests) }
            store.join(id, ground.accounts.create({ ...guest, personas: ['family'] }).uid)
            return phone
          }),
      }),
      /** Gives its id. It stands before the older ones in its host's list. */
      foundConference: (phone: string, title: string) => found(title, person(phone).uid, []),
    }),
  } satisfies Service
}
