import type { CallRequest } from '#core/live/call-slot.ts'
import type { useCallStore } from '#core/live/call-store.ts'
import type { Clock } from '#core/page/clock.ts'
import type { createNextChance } from '#core/page/next-chance.ts'
import type { TurnServer } from '#live/sfu/relay.ts'
import type { NotificationsSocket } from '#realtime/sockets/notifications-socket.ts'
import type * as client from '../calls-client.ts'

export interface CallPlacement extends CallRequest {
  callerId: string
  callerName: string
}

/** All that the signalling of calls takes from the page around it. */
export interface CallPage {
  clock: Clock
  /** The service's time, as far as it is known: until then a call rings. */
  serviceNow(): number
  store: typeof useCallStore
  userId(): string | null
  socket: Pick<NotificationsSocket, 'onEvent' | 'onStateChange' | 'isConnected'>
  /** The conversation socket, which carries a call's room. */
  roomSocket: Pick<NotificationsSocket, 'onStateChange'>
  /** The page is looked at again, or its network is back. */
  onWake(listener: () => void): () => void
  client: Pick<typeof client, 'inviteCall' | 'acceptCall' | 'fetchPendingCall' | 'readActiveCall'>
  waysOut: typeof client.waysOut
  nextChance: typeof createNextChance
  chat: {
    newMessageId(): string
    append(message: { conversationId: string; messageId: string; body: string }): Promise<unknown>
    editMessage(conversationId: string, messageId: string, body: string): Promise<unknown>
    isMuted(conversationId: string): Promise<boolean>
  }
  startRingtone(): void
  stopRingtone(): void
  invalidateActiveCall(conversationId: string | undefined): void
  setRelay(turn: TurnServer): void
  /** Fetches a relay for whoever has not just got one with an invitation or an acceptance. */
  fetchRelay(): Promise<void>
  /** Whether a call, or anything else that is live in any tab, would have to end for another. */
  isInSession(): Promise<boolean>
  /** Ends whatever has the microphone without being a call. Completes when other tabs have made way. */
  endOtherSessions(callId?: string): Promise<unknown>
  /** Falls silent in a call, and leaves its room when another device has followed, or has had time to. */
  makeWay(callId: string): void
  say: {
    answeredElsewhere(callId: string): void
    connectionProblem(): void
    /** The call that was to be answered has gone. */
    isOver(): void
    /** With the service's reason, if it gave one. */
    notPlaced(reason: string | undefined): void
  }
}
