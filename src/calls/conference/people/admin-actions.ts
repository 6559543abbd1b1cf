import { useMemo } from 'react'
import { useAuthStore } from '#core/session/page-session.ts'
import type { Fields } from '#lib/readers.ts'
import { useConferenceStore } from '#live/conference-store.ts'
import { createRequests } from '#live/session/moderation.ts'
import { chatTexts } from '#realtime/operations/chat-texts.ts'
import { conversationSocket } from '#realtime/sockets/page-sockets.ts'
import { toast } from '#ui/toast.ts'
import type { Moderation } from './roles.ts'

/**
 * A room confirms nothing, and the socket drops what it cannot send. So nothing is done, and nothing
 * is called done, unless the room can hear it. Says so itself when it cannot.
 */
export function canReachRoom(conversationId: string): boolean {
  const { hasJoinedRoom, joinedConversationId } = useConferenceStore.getState()
  const isIn = hasJoinedRoom && joinedConversationId === conversationId
  if (isIn && conversationSocket.isConnected()) return true
  toast.error(chatTexts()('shared.connection.actionFailed'), { id: 'room-out-of-reach' })
  return false
}

export function tellRoom(conversationId: string, event: string, fields?: Fields): void {
  conversationSocket.emit(event, { conversationId, ...fields })
}

/** What hosts and co-hosts ask of a room. Whether they may is for the server to say. */
function useRoomAdminActions({ conversationId }: { conversationId: string }) {
  const selfId = useAuthStore((auth) => auth.userId) ?? ''
  return useMemo(
    () => createRequests(useConferenceStore, selfId, tellRoom.bind(null, conversationId)),
    [conversationId, selfId],
  )
}

type Done =
  | `promoted${'Cohost' | 'Host'}`
  | `demoted${'Listener' | 'Cohost'}`
  | `participant${'Muted' | 'Unmuted' | 'Blocked' | 'Unblocked'}`
  | 'handLowered'

/** Those actions as menus take them: each says what came of it. */
export function useModeration(conversationId: string): Required<Moderation> {
  const room = useRoomAdminActions({ conversationId })
  return useMemo(() => {
    const saying = (done: Done, ask: (userId: string) => void) => (userId: string) => {
      if (!canReachRoom(conversationId)) return
      ask(userId)
      toast.success(chatTexts()(`conference.toasts.${done}`))
    }
    return {
      onPromoteToCoHost: saying('promotedCohost', room.addCohost),
      onPromoteToHost: saying('promotedHost', room.promoteToHost),
      onDemoteToListener: saying('demotedListener', room.demoteToListener),
      onDemoteToCohost: saying('demotedCohost', room.demoteToCohost),
      onMute: saying('participantMuted', (userId) => room.muteParticipant(userId, true)),
      onUnmute: saying('participantUnmuted', (userId) => room.muteParticipant(userId, false)),
      onLowerHand: saying('handLowered', room.lowerHand),
      onBlock: saying('participantBlocked', room.blockParticipant),
      onUnblock: saying('participantUnblocked', room.unblockParticipant),
    }
  }, [conversationId, room])
}
