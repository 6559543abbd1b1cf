/** Whose plan it is, and about whom. */
interface PlanRecord {
  ownerRef: string
  subjectRef: string
}

const planRecord = ({ ownerRef, subjectRef }: PlanRecord) =>
  ['plan', 'record', ownerRef, subjectRef] as const

const child = (personId: string) => ['journey', 'person', personId] as const

/**
 * The keys of what several features read from the cache. A key stands for everything that is filed
 * below it, so their nesting decides what one invalidation reads again.
 */
export const queryKeys = {
  today: {
    all: ['today'] as const,
    hasSomething: () => ['today', 'has-something'] as const,
  },
  journey: {
    all: ['journey'] as const,
    persons: () => ['journey', 'persons'] as const,
    /** All that is read by a child's id. */
    person: child,
    overview: (personId: string) => [...child(personId), 'overview'] as const,
    items: (personId: string, sectionKey: string) =>
      [...child(personId), 'items', sectionKey] as const,
    history: (itemId: string) => ['journey', 'history', itemId] as const,
    suggestions: (personId: string) => [...child(personId), 'suggestions'] as const,
    medications: (personId: string) => [...child(personId), 'medications'] as const,
    medicationStatus: (personId: string) => [...child(personId), 'medication-status'] as const,
    reminder: (personId: string, medicationId: string) =>
      [...child(personId), 'reminder', medicationId] as const,
    factsheet: (personId: string) => [...child(personId), 'factsheet'] as const,
    factsheetPreview: (personId: string) => [...child(personId), 'factsheet', 'preview'] as const,
    photos: (personId: string) => [...child(personId), 'photos'] as const,
  },
  clinic: {
    all: ['clinic'] as const,
    access: ['clinic', 'access'] as const,
    today: (clinicId: string) => ['clinic', 'today', clinicId] as const,
    booking: (clinicId: string, bookingId: string) =>
      ['clinic', 'booking', clinicId, bookingId] as const,
  },
  conversations: {
    all: ['conversations'] as const,
    lists: () => ['conversations', 'list'] as const,
    /** The main list has no parameters. */
    list: (params?: Record<string, unknown>) => ['conversations', 'list', params] as const,
    /** A conversation that the main list is too short for. */
    beyondList: (conversationId: string) =>
      ['conversations', 'beyond-list', conversationId] as const,
    laterPages: () => ['conversations', 'later-pages'] as const,
  },
  messages: {
    all: ['messages'] as const,
    lists: () => ['messages', 'list'] as const,
    list: (conversationId: string) => ['messages', 'list', conversationId] as const,
    /** Not below `lists`: reading the lists again leaves it alone. */
    latest: (conversationId: string) => ['messages', conversationId, 'latest'] as const,
    history: (conversationId: string, cursor?: string) =>
      cursor
        ? (['messages', 'list', conversationId, 'history', cursor] as const)
        : (['messages', 'list', conversationId, 'history'] as const),
  },
  rooms: {
    all: ['rooms'] as const,
    lists: () => ['rooms', 'list'] as const,
    list: (params: Record<string, unknown>) => ['rooms', 'list', params] as const,
  },
  users: {
    all: ['users'] as const,
    profile: (userId: string) => ['users', userId] as const,
    profiles: (userIds: readonly string[]) =>
      ['users', 'profiles', ...[...userIds].sort()] as const,
  },
  plan: {
    all: ['plan'] as const,
    connections: () => ['plan', 'connections'] as const,
    record: planRecord,
    horizon: (record: PlanRecord) => [...planRecord(record), 'horizon'] as const,
    /** Weeks are named by their first day, as "YYYY-MM-DD". */
    week: (record: PlanRecord, weekKey: string) =>
      [...planRecord(record), 'week', weekKey] as const,
    days: (record: PlanRecord, weekKey: string) =>
      [...planRecord(record), 'days', weekKey] as const,
    progress: (value: unknown) => ['plan', 'progress', value] as const,
  },
  family: {
    all: ['family'] as const,
    connections: () => ['family', 'connections'] as const,
    invitations: () => ['family', 'invitations'] as const,
    requests: () => ['family', 'requests'] as const,
    clinics: (search: string) => ['family', 'clinics', search] as const,
    clinicProfile: (clinicId: string) => ['family', 'clinic-profile', clinicId] as const,
    clinicProfiles: (clinicIds: readonly string[]) =>
      ['family', 'clinic-profiles', [...clinicIds].sort().join(',')] as const,
  },
  care: {
    all: ['care'] as const,
    family: ['care', 'family'] as const,
    familyConnections: (childRef: string) => ['care', 'family', 'connections', childRef] as const,
    familyInvites: () => ['care', 'family', 'invites'] as const,
    practitioner: ['care', 'practitioner'] as const,
    practitionerInvites: () => ['care', 'practitioner', 'invites'] as const,
    practitionerActiveCount: () => ['care', 'practitioner', 'active-count'] as const,
  },
  lumeth: {
    myHost: ['lumeth', 'my-host'] as const,
  },
  support: {
    all: ['support'] as const,
    tickets: ['support', 'tickets'] as const,
    ticket: (ticketId: string) => ['support', 'ticket', ticketId] as const,
  },
  familyMembers: {
    all: ['family-members'] as const,
  },
  calls: {
    active: (conversationId: string) => ['call-active', conversationId] as const,
  },
  comments: {
    all: ['comments'] as const,
    list: (id: string) => ['comments', id] as const,
  },
  files: {
    all: ['files'] as const,
    conversation: (conversationId: string) => ['files', 'conversation', conversationId] as const,
    chatV2Media: (conversationId: string) => ['files', 'chat-v2-media', conversationId] as const,
  },
}
