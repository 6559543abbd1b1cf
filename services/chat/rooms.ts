import { listOf, oneOf, optional, text } from '../ground/fields.ts'
import { type Route, route } from '../ground/router.ts'
import { type Handler, signal } from '../ground/sockets.ts'
import { type ChatStore, forbidden } from './store.ts'
import type { ChatWire } from './wire.ts'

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

      route('GET', '/rooms/:id/info', { bearer: true, params: id }, ({ caller, params }) => {
        const { conversation } = store.open(params.id, caller.uid)
        const members = store.membersOf(params.id)
        const hosts = members.filter(({ uid }) => uid === conversation.ownerId)
        const coHosts = members.filter((each) => each.isAdmin && !hosts.includes(each))
        return {
          conversationId: params.id,
          type: conversation.type,
          title: conversation.title,
          host: hosts.map(({ uid }) => uid),
          coHost: coHosts.map(({ uid }) => uid),
          memberCount: members.length,
        }
      }),

      // There is only one server, and clients know its address.
      route(
        'GET',
        '/rooms/:id/mediasoup-endpoint',
        { bearer: true, params: id, query: { chatType: optional(text()) } },
        ({ caller, params }) => {
          store.open(params.id, caller.uid)
          return {}
        },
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
