import { listOf, oneOf, optional, text } from '../ground/fields.ts'
import type { RoomKeeper } from '../ground/room-keepers.ts'
import { type Route, route } from '../ground/router.ts'
import { type Handler, signal } from '../ground/sockets.ts'
import { type ChatStore, forbidden } from './store.ts'
import type { ChatWire } from './wire.ts'

/** The members of a conversation may meet in the room of its id, led by its owner and admins. */
export function keeperOfConversations(store: ChatStore): RoomKeeper {
  return {
    keeps: (roomId) => roomId.startsWith('c:') || store.find(roomId) !== undefined,

    describe(roomId, uid) {
      const { type, title, ownerId } = store.open(roomId, uid).conversation
      const members = store.membersOf(roomId)
      const hosts = members.filter((each) => each.uid === ownerId)
      const coHosts = members.filter((each) => each.isAdmin && !hosts.includes(each))
      return {
        type,
        title,
        host: hosts.map((each) => each.uid),
        coHost: coHosts.map((each) => each.uid),
        memberCount: members.length,
      }
    },

    admit(roomId, uid) {
      if (store.enter(roomId, uid).conversation.closedAt !== null) {
        throw forbidden('This conversation is closed')
      }
    },
  }
}

/** What a conversation socket and its rooms need; everything said in them is chat. */
export function createRooms(
  store: ChatStore,
  wire: ChatWire,
): { routes: Route[]; handlers: Handler[] } {
  const id = { id: text() }

  return {
    routes: [
      route(
        'GET',
        '/rooms',
        { bearer: true, query: { status: oneOf('active', 'all'), cursor: optional(text()) } },
        ({ caller: { uid } }) => ({
          rooms: store
            .conversationsOf(uid)
            .filter(({ type }) => type === 'room')
            .map((room) => wire.describeConversation(room.id, uid)),
          hasMore: false,
        }),
      ),

      route('POST', '/rooms/:id/leave', { bearer: true, params: id }, ({ caller, params }) => {
        store.removeMember(store.open(params.id, caller.uid).member)
      }),

      route('POST', '/rooms/:id/deactivate', { bearer: true, params: id }, ({ caller, params }) => {
        const { conversation } = store.open(params.id, caller.uid)
        if (conversation.ownerId !== caller.uid) throw forbidden('Only the owner ends a room')
        for (const member of store.membersOf(params.id)) store.removeMember(member)
      }),
    ],

    handlers: [
      signal(
        '/',
        'chat:create-room',
        { title: optional(text()), participants: optional(listOf(text(), 100)) },
        ({ caller: { uid }, connection, body: { title = null, participants = [] } }) => {
          const { id: conversationId } = store.create({ type: 'room', title, ownerId: uid }, [
            ...new Set([uid, ...participants]),
          ])
          connection.send('chat:room-created', { conversationId })
        },
      ),
    ],
  }
}
