import type { CallKind } from '#core/live/call-slot.ts'
import type { Conversation } from '#core/records/conversation.ts'
import type { RoomModeration } from '../message/message-bubble-props.ts'

/** Asks an open chat to bring a message into view. */
export interface JumpRequest {
  messageId: string
  /** How the message begins: a search for it finds its place, however far back that is. */
  text?: string
  /** A new one asks for a new jump. */
  nonce: number
  /** Marks the message, unless this is false. */
  highlight?: boolean
}

export interface SearchMatchPlace {
  messageId: string
  serverSeq: number
}

/** Leads to what a search has found. Without matches it is a jump to one message only. */
export type JumpToMatch = (
  serverSeq: number,
  messageId: string,
  matches?: readonly SearchMatchPlace[],
) => void

export interface ChatWindowProps {
  conversation: Conversation
  /** Until it is read, only its id tells who is in it. */
  isAwaited?: boolean
  onStartCall: (kind: CallKind) => void
  /** Shown inside another screen, which has a head of its own. */
  embedded?: boolean
  autoFocusInput?: boolean
  commentsDisabled?: boolean
  /** Why nobody can write for now, where the screen around the chat knows of that. */
  pausedText?: string
  allowAttachments?: boolean
  voiceMaxMs?: number
  seenReceipts?: boolean
  quickReactionsOnly?: boolean
  memberProfile?: boolean
  jumpRequest?: JumpRequest | null
  /** Roles by user id. Only rooms have these, and `roomModeration`. */
  senderRoles?: ReadonlyMap<string, string>
  roomModeration?: RoomModeration | null
  roomSearchOpen?: boolean
  /** Without this function there is no search in the room. */
  onRoomSearchOpenChange?: (open: boolean) => void
}
