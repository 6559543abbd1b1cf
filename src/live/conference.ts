export interface ConferenceParticipant {
  id: string
  /** The same as `id`. */
  userId: string
  name: string
  avatar?: string
  role: 'host' | 'cohost' | 'speaker' | 'attendee' | 'listener'
  isMuted: boolean
  isVideoOn?: boolean
  isHandRaised?: boolean
  isProducing?: boolean
  isScreenSharing?: boolean
  isBlocked?: boolean
}

export interface ConferenceState {
  connectionState:
    | 'idle'
    | 'joining'
    | 'connected'
    | 'initializing_media'
    | 'media_ready'
    | 'reconnecting'
    | 'error'
  joinedConversationId: string | null
  error: string | null
  /** Counts the attempts to join: what belongs to an earlier one comes too late. */
  _epoch: number
  participants: readonly ConferenceParticipant[]
  hostUserIds: readonly string[]
  coHostUserIds: readonly string[]
  /** The oldest first. */
  raisedHandUserIds: readonly string[]
  allowRaisedHands: boolean
  allowComments: boolean
  membersOnly: boolean
  isMuted: boolean
  isVideoOff: boolean
  handRaised: boolean
  localStream: MediaStream | null
  screenShareStream: MediaStream | null
  isScreenSharing: boolean
  remoteScreenStreams: ReadonlyMap<string, MediaStream>
  screenShareUserId: string | null
  remoteStreams: ReadonlyMap<string, MediaStream>
  remoteStreamsKey: string
  isMediaInitialized: boolean
  hasJoinedRoom: boolean
  roomTerminated: boolean
  selfBlocked: boolean
  /** `error` says that the room has taken this person's place away, as for another device. */
  isDisplaced: boolean
  videoLayout: 'tiled' | 'spotlight' | 'sidebar'
  fullscreenParticipantId: string | null
  showChat: boolean
  activeTab: 'chat' | 'participants'
}

/** Measured once: turning the phone in a call must not open the chat over the picture. */
const hasRoomForChat = !(globalThis.innerWidth < 768)

/** How every conference starts. */
export function conferenceDefaults(): ConferenceState {
  return {
    connectionState: 'idle',
    joinedConversationId: null,
    error: null,
    _epoch: 0,
    participants: [],
    hostUserIds: [],
    coHostUserIds: [],
    raisedHandUserIds: [],
    allowRaisedHands: true,
    allowComments: true,
    membersOnly: false,
    isMuted: false,
    isVideoOff: false,
    handRaised: false,
    localStream: null,
    screenShareStream: null,
    isScreenSharing: false,
    remoteScreenStreams: new Map(),
    screenShareUserId: null,
    remoteStreams: new Map(),
    remoteStreamsKey: '',
    isMediaInitialized: false,
    hasJoinedRoom: false,
    roomTerminated: false,
    selfBlocked: false,
    isDisplaced: false,
    videoLayout: 'tiled',
    fullscreenParticipantId: null,
    showChat: hasRoomForChat,
    activeTab: 'chat',
  }
}
