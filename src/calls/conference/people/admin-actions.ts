import { useMemo } from 'react'
import { systemClock } from '#core/page/clock.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import type { Fields } from '#lib/readers.ts'
import { useConferenceStore } from '#live/conference-store.ts'
import { Lifetime } from '#live/lifetime.ts'
import { createRequests } from '#live/session/moderation.ts'
import { listen } from '#live/sfu/signal.ts'
import { chatTexts } from '#realtime/operations/chat-texts.ts'
import { conversationSocket } from '#realtime/sockets/page-sockets.ts'
import { toast } from '#ui/toast.ts'
import type { Moderation } from './roles.ts'

/**
 * Answers whether the room can hear this device, and says so itself when it cannot. A room confirms
 * nothing and the socket drops what it cannot send: what nobody heard would be called done.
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

/** What the room tells so late is somebody else's deed. */
const TOLD_WITHIN_MS = 10_000

/**
 * A mute or a block that got lost on the way must not be called done: the host would go on speaking. Only the room's
 * own word counts: people also leave, and unmute themselves, which nobody tells.
 */
function onceTold(conversationId: string, event: string, userId: string, say: () => void): void {
  const life = new Lifetime()
  life.after(systemClock, TOLD_WITHIN_MS, () => life.end())
  const wire = { socket: conversationSocket, clock: systemClock, conversationId }
  listen(wire, life, event, (told) => {
    const isHere = told.conversationId === conversationId
    if (!isHere || told.userId !== userId || told.muted === false) return
    life.end()
    say()
  })
}

type Done =
  | `promoted${'Cohost' | 'Host'}`
  | `demoted${'Listener' | 'Cohost'}`
  | `participant${'Muted' | 'Unmuted' | 'Blocked' | 'Unblocked'}`
  | 'handLowered'

/** What hosts and co-hosts may ask of a room, as menus take it: each action says what came of it. */
export function useModeration(conversationId: string): Required<Moderation> {
  const selfId = useAuthStore((auth) => auth.userId) ?? ''
  return useMemo(() => {
    const room = createRequests(useConferenceStore, selfId, tellRoom.bind(null, conversationId))
    const saying =
      (done: Done, ask: (userId: string) => void, toldBy?: string) => (userId: string) => {
        if (!canReachRoom(conversationId)) return
        // After a second press, both come true at once.
        const id = `${done} ${userId}`
        const say = () => void toast.success(chatTexts()(`conference.toasts.${done}`), { id })
        if (toldBy) onceTold(conversationId, toldBy, userId, say)
        ask(userId)
        if (!toldBy) say()
      }
    const mute = (userId: string) => room.muteParticipant(userId, true)
    return {
      onPromoteToCoHost: saying('promotedCohost', room.addCohost),
      onPromoteToHost: saying('promotedHost', room.promoteToHost),
      onDemoteToListener: saying('demotedListener', room.demoteToListener),
      onDemoteToCohost: saying('demotedCohost', room.demoteToCohost),
      onMute: saying('participantMuted', mute, 'room:participant-muted'),
      onUnmute: saying('participantUnmuted', (userId) => room.muteParticipant(userId, false)),
      onLowerHand: saying('handLowered', room.lowerHand),
      onBlock: saying('participantBlocked', room.blockParticipant, 'room:participant-blocked'),
      onUnblock: saying('participantUnblocked', room.unblockParticipant),
    }
  }, [conversationId, selfId])
}
