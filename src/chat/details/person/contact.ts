import type { CallKind } from '#core/live/call-slot.ts'
import type { Conversation } from '#core/records/conversation.ts'
import type { JumpToMatch } from '../../window/chat-window-props.ts'

/** The other one of two who write to each other, and what can be done about them. */
export interface Contact {
  conversation: Conversation
  currentUserId: string | null
  peerUserId: string | null
  peerName: string
  blockedByMe: boolean
  /** False when the person could not be blocked; why not has been said by then. */
  onBlock: () => Promise<boolean>
  onUnblock: () => Promise<boolean>
  onStartCall: (kind: CallKind) => void
  onJumpToMessage: JumpToMatch
}
