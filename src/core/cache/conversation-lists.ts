import type { QueryClient } from '@tanstack/react-query'
import { nameOrNull } from '#lib/direction-overrides.ts'
import type { Conversation, ConversationMetadata } from '../records/conversation.ts'
import { queryKeys } from './query-keys.ts'

export interface ConversationList {
  conversations: Conversation[]
  nextCursor?: string
  hasMore: boolean
}

/** The lists that are being read: their answers may be older than what is heard by then. */
export const listsOnTheirWay = (cache: QueryClient) =>
  cache
    .getQueryCache()
    .findAll({ queryKey: queryKeys.conversations.lists(), fetchStatus: 'fetching' })

/**
 * Changes a conversation in every cached list, so that the lists follow live events without being
 * read again. False when no list holds it.
 */
export function updateConversationInLists(
  cache: QueryClient,
  conversationId: string,
  update: (conversation: Conversation) => Conversation,
): boolean {
  const isMeant = (conversation: Conversation) => conversation.conversationId === conversationId
  let found = false
  for (const query of cache
    .getQueryCache()
    .findAll({ queryKey: queryKeys.conversations.lists() })) {
    const list = query.state.data as ConversationList | undefined
    const conversation = list?.conversations?.find(isMeant)
    if (!list || !conversation) continue
    found = true
    const updated = update(conversation)
    if (updated === conversation) continue
    const conversations = list.conversations.map((each) => (isMeant(each) ? updated : each))
    // Written past `setQueryData`: that would call the list fresh, forget that it was to be read
    // again, and merge it as if the service had sent it.
    query.setState({ data: { ...list, conversations } })
  }
  return found
}

export function setConversationPreview(
  cache: QueryClient,
  conversationId: string,
  { text, createdAt }: { text: string; createdAt?: string | null },
): boolean {
  return updateConversationInLists(cache, conversationId, (conversation) => ({
    ...conversation,
    latestStartedAt: createdAt || conversation.latestStartedAt,
    metadata: {
      ...conversation.metadata,
      lastMessageText: text,
      lastMessage: text,
      latestMessageText: text,
      previewText: text,
    },
  }))
}

export function setConversationUnread(
  cache: QueryClient,
  conversationId: string,
  unreadCount: number,
): void {
  updateConversationInLists(cache, conversationId, (conversation) =>
    conversation.unreadCount === unreadCount ? conversation : { ...conversation, unreadCount },
  )
}

/** A conversation that no list holds is new: then the lists are read again. */
export function incrementConversationUnread(cache: QueryClient, conversationId: string): boolean {
  const found = updateConversationInLists(cache, conversationId, (conversation) => ({
    ...conversation,
    unreadCount: (conversation.unreadCount ?? 0) + 1,
  }))
  if (!found) {
    // A burst of messages joins the reading that its first one has begun.
    const lists = { queryKey: queryKeys.conversations.lists() }
    void cache.invalidateQueries(lists, { cancelRefetch: false })
  }
  return found
}

/** Changes only what is given; an `avatarUrl` of null takes the picture away. */
export function setConversationTitleAvatar(
  cache: QueryClient,
  conversationId: string,
  { title, avatarUrl }: { title?: string; avatarUrl?: string | null },
): void {
  updateConversationInLists(cache, conversationId, (conversation) => ({
    ...conversation,
    title: nameOrNull(title) ?? conversation.title,
    avatarUrl: avatarUrl === undefined ? conversation.avatarUrl : avatarUrl,
  }))
}

const META_KEYS = ['cover_url', 'summary', 'links', 'data'] as const
const SWITCH_KEYS = ['allowRaisedHands', 'allowComments', 'membersOnly'] as const

export type RoomSettings = Pick<ConversationMetadata, (typeof SWITCH_KEYS)[number]> & {
  meta?: Pick<ConversationMetadata, (typeof META_KEYS)[number]>
}

function given<Key extends string>(
  settings: Partial<Record<Key, unknown>>,
  keys: readonly Key[],
): ConversationMetadata {
  return Object.fromEntries(
    keys.filter((key) => settings[key] !== undefined).map((key) => [key, settings[key]]),
  )
}

/** Writes what a room's settings say into its entry; what they leave out stays. */
export function applyRoomSettingsToLists(
  cache: QueryClient,
  conversationId: string,
  settings: RoomSettings,
): void {
  updateConversationInLists(cache, conversationId, (conversation) => ({
    ...conversation,
    metadata: {
      ...conversation.metadata,
      ...given(settings.meta ?? {}, META_KEYS),
      ...given(settings, SWITCH_KEYS),
    },
  }))
}

/** NaN for what is no time: it never compares as later. */
const instant = (time: string | null | undefined) => (time ? Date.parse(time) : 0)

function mergeConversationEntry(previous: Conversation, next: Conversation): Conversation {
  const wasLater = instant(previous.latestStartedAt) > instant(next.latestStartedAt)
  return {
    ...next,
    latestStartedAt: wasLater ? previous.latestStartedAt : next.latestStartedAt,
    unreadCount: next.unreadCount ?? previous.unreadCount,
    metadata: { ...previous.metadata, ...next.metadata },
  }
}

/**
 * How a list that was read again joins the cached one: the service decides which conversations
 * there are, and what live events have told since its answer is kept.
 */
export function mergeConversationLists(
  previous: ConversationList | undefined,
  next: ConversationList,
): ConversationList {
  if (!previous?.conversations || !next?.conversations) return next
  const before = new Map(previous.conversations.map((each) => [each.conversationId, each]))
  return {
    ...next,
    conversations: next.conversations.map((conversation) => {
      const twin = before.get(conversation.conversationId)
      return twin ? mergeConversationEntry(twin, conversation) : conversation
    }),
  }
}
