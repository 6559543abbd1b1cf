const ROOMS = 'rooms-v2'
const EVENTS = 'events-v3'

/** Community rooms. `queryKeys.rooms` is something else: the rooms of conferences. */
export const ROOMS_QUERY_KEYS = {
  all: [ROOMS] as const,
  list: [ROOMS, 'list'] as const,
  invitations: [ROOMS, 'invitations'] as const,
  preview: (roomId: string) => [ROOMS, 'preview', roomId] as const,
  /** Reading this key again reads each single `event` of the room too. */
  events: (roomId: string) => [ROOMS, 'events', roomId] as const,
  event: (roomId: string, eventId: string) => [ROOMS, 'events', roomId, eventId] as const,
  me: (roomId: string) => [ROOMS, 'me', roomId] as const,
  pins: (roomId: string) => [ROOMS, 'pins', roomId] as const,
  members: (roomId: string, search = '') => [ROOMS, 'members', roomId, search] as const,
  eventRoster: (roomId: string, eventId: string) =>
    [ROOMS, 'event-roster', roomId, eventId] as const,
  shareCard: (roomId: string) => [ROOMS, 'share-card', roomId] as const,
}

export const eventCommentsKey = (roomId: string, eventId: string) =>
  [ROOMS, 'event-comments', roomId, eventId] as const

export const EVENTS_QUERY_KEYS = {
  all: [EVENTS] as const,
  public: [EVENTS, 'public'] as const,
  one: (eventId: string) => [EVENTS, 'one', eventId] as const,
  recordingUrl: (eventId: string) => [EVENTS, 'recording-url', eventId] as const,
  shareCard: (eventId: string) => [EVENTS, 'share-card', eventId] as const,
}

/** All that the staff console reads of one room lies below this key. */
export const roomManageKey = (roomId: string) => ['room-manage', roomId] as const
