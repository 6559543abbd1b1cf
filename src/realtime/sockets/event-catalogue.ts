/**
 * Builds a flat table of socket events when the module loads, and derives from it the list of
 * event names to record. Short rows are grouped by category and direction; events() expands each
 * group into full entries, and the groups are spread into one array in the order in which they are
 * written. Whether an entry counts as implemented is worked out from its category and a set of
 * names, not written in the row. capturedEvents() then reads only name and direction, so the other
 * fields serve readers and do not change what is recorded.
 */
type Category =
  | 'connection'
  | 'message'
  | 'conversation'
  | 'admin'
  | 'reactions'
  | 'comments'
  | 'room'
  | 'sfu'
  | 'error'
  | 'notification'

/**
 * One entry of the catalogue, made by events() from a row and the category and direction of its
 * group. To add an event, put a row into the group that fits; a new combination of category and
 * direction needs its own events() call. The entry describes the event and registers nothing: no
 * listener is added and nothing is sent because of it.
 */
interface SocketEventSpec {
  /**
   * Not unique by itself: "chat:seen" stands once as c2s and once as s2c. Only name and direction
   * together identify an entry, so a lookup by name alone may find the wrong one of the two.
   */
  name: string
  /** From the server to the client, or the other way. */
  direction: 's2c' | 'c2s'
  /**
   * Taken from the group, not from the prefix of the name: "chat:create-room" is listed under
   * conversation, while "chat:update-room" is listed under room. The value "admin" has an effect
   * of its own, since it makes implemented false.
   */
  category: Category
  description: string
  /** Whether this client handles or sends it. */
  implemented: boolean
  /**
   * The name of a type as plain text. The compiler does not connect it with a declaration, so
   * renaming a payload type leaves this string as it was and it has to be changed by hand. The key
   * is absent, not undefined, where the row gives no type, as for "connect" or "room:error".
   */
  payloadType?: string
}

/** Name, description, and the type of the payload where there is one. */
type Row = [name: string, description: string, payloadType?: string]

/**
 * Names whose entries get implemented: false although their category is not admin. They must match
 * the name in the row letter for letter, because a name that matches no row has no effect and
 * raises no error. A request and its answer are listed separately: "chat:participants-added" is in
 * here, "chat:add-participants" is not, so the first is marked false and the second true. The set
 * has to stand above the catalogue, whose events() calls read it while the module loads; further
 * down, the constant would not be initialised yet and loading would throw.
 */
const NOT_IMPLEMENTED = new Set([
  'chat:fetch-edits',
  'chat:get-public-messages',
  'chat:edits-fetched',
  'chat:public-messages',
  'chat:deactivate-conversation',
  'chat:update-notification',
  'chat:store-attachment',
  'chat:participants-added',
  'chat:attachment-stored',
  'chat:left-conversation',
  'chat:conversation-deactivated',
  'chat:notification-updated',
  'room:get-participants',
  'room:list',
  'room:list-result',
])

/**
 * Expands the rows of one group into entries, keeping their order. Category and direction are
 * given once for the whole group, so a row placed in the wrong group gets both wrong without a
 * type error. For example, the row "room:list" in the c2s group of room becomes an entry with
 * category "room", direction "c2s", payloadType "RoomListPayload" and implemented false, as its
 * name is in NOT_IMPLEMENTED. An empty list of rows gives an empty array. Names are not checked
 * for duplicates.
 */
function events(category: Category, direction: 's2c' | 'c2s', rows: Row[]): SocketEventSpec[] {
  // The admin test comes first and covers its whole category: "chat:add-admin" is not in the set
  // and still gets false. The set is searched by name alone, without the direction, so adding
  // "chat:seen" to it would change both of its entries. Spreading an undefined payloadType adds no
  // key.
  return rows.map(([name, description, payloadType]) => ({
    name,
    direction,
    category,
    description,
    implemented: category !== 'admin' && !NOT_IMPLEMENTED.has(name),
    ...(payloadType && { payloadType }),
  }))
}

/**
 * What is said on the conversation socket and the notifications socket. For developers to look up: the
 * client itself takes nothing from it but the names that it records for them.
 */
export const SOCKET_EVENT_CATALOGUE: readonly SocketEventSpec[] = [
  ...events('connection', 's2c', [
    ['connect', 'Socket.IO connection established'],
    ['disconnect', 'Socket.IO connection lost'],
    ['connect_error', 'Socket.IO connection error (auth failure, network, etc.)'],
    [
      'chat:conversation-assigned',
      'Server assigns the conversationId after handshake',
      'ConversationAssignedPayload',
    ],
    [
      'chat:batch-assigned',
      'Server assigns a batchId required for sending messages',
      'BatchAssignedPayload',
    ],
    ['chat:conversation-info', 'Details of the bound conversation', 'ConversationInfoPayload'],
    ['chat:unread-batches', 'Batches that hold unread messages', 'UnreadBatchesPayload'],
    ['chat:current-batch-messages', 'Messages of the batch in use', 'CurrentBatchMessagesPayload'],
  ]),
  ...events('message', 'c2s', [
    ['chat:append', 'Send a message', 'ChatAppendPayload'],
    ['chat:edit', 'Change the text of a message', 'ChatEditPayload'],
    ['chat:delete', 'Delete a message', 'ChatDeletePayload'],
    ['chat:seen', 'Tell up to where the messages were seen', 'ChatSeenPayload'],
    ['chat:fetch-edits', 'Ask for the earlier texts of a message', 'FetchEditsPayload'],
    ['chat:get-public-messages', 'Ask for public messages', 'GetPublicMessagesPayload'],
  ]),
  ...events('message', 's2c', [
    ['chat:appended', 'New message broadcast', 'ChatAppendedPayload'],
    ['chat:edited', 'Message edit broadcast', 'ChatEditedPayload'],
    ['chat:deleted', 'Message deletion broadcast (includes TTL auto-expiry)', 'ChatDeletedPayload'],
    ['chat:seen', 'Somebody has seen messages', 'ChatSeenPayload'],
    ['chat:edits-fetched', 'The earlier texts of a message', 'EditsFetchedPayload'],
    ['chat:public-messages', 'The messages of a public conversation', 'PublicMessagesPayload'],
  ]),
  ...events('conversation', 'c2s', [
    ['chat:create-group', 'Create a group', 'CreateGroupPayload'],
    ['chat:create-channel', 'Create a channel', 'CreateChannelPayload'],
    ['chat:create-room', 'Create a new ROOM conversation', 'CreateRoomPayload'],
    [
      'chat:update-conversation',
      'Change title, pictures or settings of a conversation',
      'UpdateConversationPayload',
    ],
    ['chat:add-participants', 'Add people to a conversation', 'AddParticipantsPayload'],
    ['chat:leave-conversation', 'Leave a conversation', 'LeaveConversationPayload'],
    [
      'chat:deactivate-conversation',
      'Close a conversation for everybody',
      'DeactivateConversationPayload',
    ],
    [
      'chat:update-notification',
      'Change the notification settings of a conversation',
      'UpdateNotificationPayload',
    ],
    ['chat:store-attachment', 'Store an attachment with a conversation', 'StoreAttachmentPayload'],
  ]),
  ...events('conversation', 's2c', [
    ['chat:group-created', 'Confirmation that a group was created', 'GroupCreatedPayload'],
    ['chat:channel-created', 'Confirmation that a channel was created', 'ChannelCreatedPayload'],
    ['chat:room-created', 'Confirmation that a room was created', 'RoomCreatedPayload'],
    [
      'chat:conversation-updated',
      'Title, pictures or settings have changed',
      'ConversationUpdatedPayload',
    ],
    ['chat:participants-added', 'People were added to a conversation', 'ParticipantsAddedPayload'],
    [
      'chat:attachment-stored',
      'Confirmation that an attachment was stored',
      'AttachmentStoredPayload',
    ],
    [
      'chat:left-conversation',
      'Confirmation of having left a conversation',
      'LeftConversationPayload',
    ],
    ['chat:user-left', 'Broadcast that a participant left the conversation', 'UserLeftPayload'],
    [
      'chat:conversation-deactivated',
      'The conversation was closed for everybody',
      'ConversationDeactivatedPayload',
    ],
    [
      'chat:notification-updated',
      'Confirmation of changed notification settings',
      'NotificationUpdatedPayload',
    ],
  ]),
  ...events('admin', 'c2s', [
    ['chat:add-admin', 'Make a participant an admin', 'AddAdminPayload'],
    ['chat:remove-admin', 'Take the admin role from a participant', 'RemoveAdminPayload'],
    ['chat:block-user', 'Block a participant', 'BlockUserPayload'],
    ['chat:unblock-user', 'Unblock a participant', 'UnblockUserPayload'],
    ['chat:remove-user', 'Remove a participant from the conversation', 'RemoveUserPayload'],
    [
      'chat:update-admin-only-messages',
      'Let only admins write, or everybody',
      'UpdateAdminOnlyMessagesPayload',
    ],
  ]),
  ...events('admin', 's2c', [
    ['chat:admin-added', 'A participant became an admin', 'AdminAddedPayload'],
    ['chat:admin-removed', 'A participant is no admin any more', 'AdminRemovedPayload'],
    ['chat:user-blocked', 'A participant was blocked', 'UserBlockedPayload'],
    ['chat:user-unblocked', 'A participant was unblocked', 'UserUnblockedPayload'],
    ['chat:user-removed', 'A participant was removed', 'UserRemovedPayload'],
    [
      'chat:admin-only-messages-updated',
      'Who may write has changed',
      'AdminOnlyMessagesUpdatedPayload',
    ],
  ]),
  ...events('reactions', 'c2s', [
    ['chat:toggle-reaction', 'Add or take back a reaction to a message', 'ToggleReactionPayload'],
  ]),
  ...events('reactions', 's2c', [
    ['chat:reaction-toggled', 'The reactions to a message have changed', 'ReactionToggledPayload'],
  ]),
  ...events('comments', 'c2s', [
    ['chat:add-comment', 'Comment on a message', 'AddCommentPayload'],
    ['chat:get-comments', 'Ask for the comments on a message', 'GetCommentsPayload'],
    [
      'chat:subscribe-comments',
      'Ask to hear of new comments on a message',
      'SubscribeCommentsPayload',
    ],
    [
      'chat:unsubscribe-comments',
      'Stop hearing of new comments on a message',
      'UnsubscribeCommentsPayload',
    ],
  ]),
  ...events('comments', 's2c', [
    ['chat:comment-added', 'New comment broadcast', 'CommentAddedPayload'],
    ['chat:comments', 'The comments on a message', 'CommentsPayload'],
    ['chat:comments-subscribed', 'The subscription holds', 'CommentsSubscribedPayload'],
    [
      'chat:comments-unsubscribed',
      'Confirmation of the end of a subscription',
      'CommentsUnsubscribedPayload',
    ],
  ]),
  ...events('room', 'c2s', [
    ['room:join', 'Join a room', 'RoomJoinPayload'],
    ['room:leave', 'Leave a room', 'RoomLeavePayload'],
    ['room:raise-hand', 'Raise the own hand', 'RoomRaiseHandPayload'],
    ['room:lower-hand', 'Lower a raised hand', 'RoomLowerHandPayload'],
    [
      'room:get-participants',
      'Request room participants list (host/cohost only)',
      'RoomGetParticipantsPayload',
    ],
    ['room:mute', 'Mute or unmute a participant', 'RoomMutePayload'],
    [
      'room:remove-participant',
      'Remove a participant from the room',
      'RoomRemoveParticipantPayload',
    ],
    ['room:block-participant', 'Keep a participant out of the room', 'RoomBlockParticipantPayload'],
    ['room:add-cohost', 'Make a participant a co-host', 'RoomAddCohostPayload'],
    ['room:promote-to-host', 'Make a participant a host', 'RoomPromoteToHostPayload'],
    ['room:terminate', 'End the room for everybody', 'RoomTerminatePayload'],
    ['chat:update-room', 'Change the settings of a room', 'UpdateRoomPayload'],
    ['room:list', 'Ask for the list of rooms', 'RoomListPayload'],
  ]),
  ...events('room', 's2c', [
    ['room:joined', 'Confirmation of having joined the room', 'RoomJoinedPayload'],
    ['room:participants', 'Everybody who is in the room', 'RoomParticipantsPayload'],
    [
      'room:participant-joined',
      'Broadcast that another participant joined the room',
      'RoomParticipantJoinedPayload',
    ],
    ['room:left', 'Confirmation of having left the room', 'RoomLeftPayload'],
    [
      'room:participant-left',
      'Broadcast that another participant left the room (via room:leave or disconnect)',
      'RoomParticipantLeftPayload',
    ],
    ['room:hand-raised', 'A participant raised a hand', 'RoomHandRaisedPayload'],
    ['room:hand-lowered', 'A hand was lowered', 'RoomHandLoweredPayload'],
    [
      'room:raised-hands-list',
      'Full list of users with raised hands (sent on join and after raise/lower)',
      'RoomRaisedHandsListPayload',
    ],
    ['room:muted', 'The own microphone was muted or unmuted by a host', 'RoomMutedPayload'],
    ['room:participant-muted', 'A participant was muted or unmuted', 'RoomParticipantMutedPayload'],
    [
      'room:participant-removed',
      'A participant was removed from the room',
      'RoomParticipantRemovedPayload',
    ],
    [
      'room:participant-blocked',
      'A participant is kept out of the room',
      'RoomParticipantBlockedPayload',
    ],
    ['room:cohost-added', 'A participant became a co-host', 'RoomCohostAddedPayload'],
    ['room:promoted-to-host', 'A participant became a host', 'RoomPromotedToHostPayload'],
    ['room:terminated', 'The room was ended for everybody', 'RoomTerminatedPayload'],
    ['chat:room-updated', 'The settings of the room have changed', 'RoomUpdatedPayload'],
    ['room:list-result', 'The list of rooms', 'RoomListResultPayload'],
  ]),
  ...events('sfu', 'c2s', [
    [
      'room:get-rtp-capabilities',
      'Ask which media formats the SFU can route',
      'RoomGetRtpCapabilitiesPayload',
    ],
    ['room:create-transport', 'Ask for a media transport', 'RoomCreateTransportPayload'],
    [
      'room:connect-transport',
      'Hand over the DTLS parameters of a transport',
      'RoomConnectTransportPayload',
    ],
    ['room:produce', 'Start to send a track', 'RoomProducePayload'],
    [
      'room:close-producer',
      'Close a producer and have room:producer-closed broadcast: closing a screen share inside the SFU alone does not reliably reach the others',
      'RoomCloseProducerPayload',
    ],
    ['room:consume', 'Ask to receive a track', 'RoomConsumePayload'],
    ['room:resume-consumer', 'Start the flow of a received track', 'RoomResumeConsumerPayload'],
  ]),
  ...events('sfu', 's2c', [
    [
      'room:rtp-capabilities',
      'The media formats that the SFU can route',
      'RoomRtpCapabilitiesPayload',
    ],
    [
      'room:transport-created',
      'Parameters of a new media transport',
      'RoomTransportCreatedPayload',
    ],
    [
      'room:transport-connected',
      'Confirmation that a transport is connected',
      'RoomTransportConnectedPayload',
    ],
    ['room:produced', 'Confirmation of a new producer, with its id', 'RoomProducedPayload'],
    ['room:new-producer', 'Another participant sends a new track', 'RoomNewProducerPayload'],
    ['room:consumed', 'Parameters of a track to receive', 'RoomConsumedPayload'],
    [
      'room:consumer-resumed',
      'Confirmation that a received track flows',
      'RoomConsumerResumedPayload',
    ],
    [
      'room:consumer-resume-failed',
      'Resuming a consumer failed on the server: fail at once, do not wait out the time-out',
      'RoomConsumerResumeFailedPayload',
    ],
    [
      'room:producer-closed',
      'A track of another participant has ended',
      'RoomProducerClosedPayload',
    ],
  ]),
  ...events('error', 's2c', [
    ['room:error', 'Room operation error (JOIN_FAILED, ROOM_NOT_FOUND, etc.)'],
  ]),
  ...events('notification', 's2c', [
    [
      'notification:connected',
      'Connected to the notification namespace',
      'NotificationConnectedPayload',
    ],
    [
      'notification:message',
      'Cross-conversation message notification',
      'NotificationMessagePayload',
    ],
  ]),
  ...events('error', 's2c', [['chat:error', 'Server-side protocol or validation error']]),
]

/**
 * Names that the Socket.IO client raises on its own side to report the state of the connection;
 * they are not messages sent by the server. In the catalogue they are s2c entries like the others,
 * so the direction alone would not keep them out of capturedEvents(). An event of this kind that
 * is added to the catalogue has to be added here as well.
 */
const OF_THE_LIBRARY = ['connect', 'disconnect', 'connect_error']

/**
 * Gives the names of the events that the server itself sends, in the order of the catalogue, as a
 * new array for each call. It does not look at implemented: "chat:edits-fetched" and the admin
 * broadcasts are included although they are marked false, so an event that the client does not
 * handle can still be recorded. A new s2c row is therefore captured without any further change,
 * while a c2s row never is.
 */
export function capturedEvents(): string[] {
  // The direction test also keeps names from coming twice. "chat:seen" has two entries: the c2s
  // one is dropped here, the s2c one stays, and the name is returned once. "connect" passes the
  // direction test and is dropped by the second.
  return SOCKET_EVENT_CATALOGUE.filter(
    ({ name, direction }) => direction === 's2c' && !OF_THE_LIBRARY.includes(name),
  ).map(({ name }) => name)
}
