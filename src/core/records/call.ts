/** A call as the calls service describes it. The client never makes one up. */
export interface CallRecord {
  callId: string
  /** The room of its sound and pictures; not always the conversation. */
  roomId: string
  conversationId?: string
  /** "group", or else one to one. */
  conversationType?: string
  kind?: 'audio' | 'video'
  caller?: { uid: string; name?: string }
  calleeUid?: string
  recipients?: string[]
  /** When it stops ringing. */
  expiresAt?: string
  /** The client tests "ringing", "accepted", "declined" and "timeout". */
  state?: string
  /** Somebody asks to switch from voice to video. */
  pendingUpgrade?: { by: string } | null
}

export function isGroupCall({ conversationType, recipients = [] }: CallRecord): boolean {
  return conversationType === 'group' || recipients.length > 1
}

export interface OutgoingCall {
  /** Null while the invitation is on its way. */
  call: CallRecord | null
  state: 'calling' | 'ringing' | 'accepted' | 'declined' | 'no_answer' | 'cancelled'
  /** The message that shows the call in its conversation. */
  chipMessageId?: string
}

export interface ActiveCallSession {
  call: CallRecord
  role: 'caller' | 'callee'
  startedAt: number
  /** Null until the other side is there. */
  connectedAt: number | null
  /** The session lost its place in the room, as to the person's other device, which may talk on. */
  isDisplaced?: boolean
  /** A group has been there, and nobody of it is any more. */
  isAlone?: boolean
  isMuted?: boolean
}

export interface CallEnding {
  kind:
    | 'endedByMe'
    | 'endedByOther'
    | 'left'
    | 'noanswer'
    | 'declined'
    | 'busy'
    | 'failed'
    | 'lost'
    | 'nobodyJoined'
  conversationId?: string
  callKind?: CallRecord['kind']
  /** 0 when it never connected. */
  durationMs: number
  peerUid?: string
  peerName?: string
}
