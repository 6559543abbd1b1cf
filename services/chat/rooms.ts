import type { RoomKeeper } from '../ground/room-keepers.ts'
import { type ChatStore, forbidden } from './store.ts'

/** The members of a conversation may meet in the room of its id, led by its owner and admins. */
export function keeperOfConversations(store: ChatStore): RoomKeeper {
  return {
    keeps: (roomId) => roomId.startsWith('c:') || store.find(roomId) !== undefined,
    isLastResort: true,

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
