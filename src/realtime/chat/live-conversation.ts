import type { QueryClient } from '@tanstack/react-query'
import { listsOnTheirWay, setConversationUnread } from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { isFamilyMessageType } from '#lib/messages/family-messages.ts'
import type {
  ConversationSettingsApi,
  ConversationsRestApi,
} from '../conversations/conversations-client.ts'
import type { DeletedMessages } from '../messages/deleted-messages.ts'
import { cachedMessagePages, invalidateConversations } from '../messages/message-cache.ts'
import { findMessage, highestSeq, tombstone } from '../messages/message-pages.ts'
import type { MessageReads } from '../messages/message-reads.ts'
import { normaliseMessage, type WireMessage } from '../messages/message-records.ts'
import type { ServiceClock } from '../messages/service-clock.ts'
import type { ChatV2Api, DeletedMessage, Receipt } from '../operations/chat-v2-api.ts'
import type { Mentions } from '../outbox/mentions.ts'
import type { Outbox } from '../outbox/outbox.ts'
import type { OutboxStore } from '../outbox/outbox-store.ts'
import type { NotificationMessagePayload } from '../sockets/notifications-socket.ts'
import type { ActivityState } from './activity.ts'
import { deletion, newReactions, oneMoreComment, removal } from './message-changes.ts'
import { createMessageSync } from './message-sync.ts'
import { readMuteState } from './mute-state.ts'
import type { NotifyLevels } from './notify-level.ts'
import { createOutgoing } from './outgoing.ts'
import type { ReceiptsStore } from './receipts.ts'
import { createShownElsewhere } from './shown-elsewhere.ts'
import type { Stretch } from './stale-messages.ts'
import { createSubscription } from './subscription.ts'

/** A notice travels over another connection, and may be here before its message. */
const NOTICE_LEAD_MS = 1000

/** What an open conversation needs of the client around it. A test makes several. */
export interface LivePage {
  cache: QueryClient
  clock: ServiceClock
  api: ChatV2Api
  onSocketState(listener: (state: string) => void): () => void
  onNotice(listener: (notice: NotificationMessagePayload) => void): () => void
  rest: Pick<ConversationsRestApi, 'getMessages' | 'getUnread'>
  settings: Pick<ConversationSettingsApi, 'getMute' | 'getReceipts'>
  reads: Pick<MessageReads, 'readAgain' | 'renewOlder' | 'olderOnItsWay'>
  /** The messages of a conversation that its reader sees, or null when nobody can tell. */
  inView(conversationId: string): readonly Stretch[] | null
  /** The reader of a conversation has stopped scrolling. */
  onRest(listener: (conversationId: string) => void): () => void
  deleted: Pick<DeletedMessages, 'isRecentlyDeleted' | 'markRecentlyDeleted'>
  outboxStore: OutboxStore
  outbox: Pick<Outbox, 'settleStored'>
  receipts: ReceiptsStore
  levels: NotifyLevels
  activity: Pick<ActivityState, 'clearActor'>
  mentions: Pick<Mentions, 'mentionsUser'>
  selfId(): string | null
  isVisible(): boolean
  onVisibility(listener: () => void): () => void
  /** The window got the focus, came back online, or returned from the browser's page cache. */
  onReturn(listener: () => void): () => void
  /** Plays a sound and reads out who has written in this chat, which stands on the screen. */
  ring(senderName: string): void
  attachmentText(): string
}

/** Keeps a conversation current while its window is open. Returns how to close it. */
export function openLiveConversation(conversationId: string, page: LivePage): () => void {
  const { cache, clock, api } = page
  let seenUpTo = 0
  let isClosed = false
  let isCatchingUp = false
  /** When messages were deleted for everyone, by their ids: a copy from before may still come. */
  const deletions = new Map<string, string>()
  /** Messages that notices have told of a moment ago. */
  const noticed = new Set<string>()
  let noticeTimer: unknown = null

  const subscription = createSubscription(conversationId, { clock, api, onLate: readAnew })
  const sync = createMessageSync(conversationId, {
    cache,
    clock,
    // What is read before the service sends events may lack what comes in between.
    mayRead: () => page.isVisible() && !subscription.isAwaited(),
    async readAfter(afterSeq, limit) {
      const askedAt = clock.now()
      const answer = await page.rest.getMessages(conversationId, { afterSeq, limit })
      const messages = answer.messages.map(normaliseMessage)
      clock.check(messages, askedAt)
      return messages
    },
    isRecentlyDeleted: page.deleted.isRecentlyDeleted,
    readNewest: () => page.reads.readAgain(conversationId),
    inView: () => page.inView(conversationId),
    isLoadingOlder: () => page.reads.olderOnItsWay(conversationId) !== undefined,
    renewOlder: (beforeSeq) => page.reads.renewOlder(conversationId, beforeSeq),
    onProgress() {
      outgoing.settleListed()
      markSeen()
    },
    beforeCatchUp: () => outgoing.beforeCatchUp(),
  })
  const outgoing = createOutgoing(conversationId, { ...page, catchUp: () => void sync.catchUp() })
  const elsewhere = createShownElsewhere(conversationId, {
    ...page,
    isGone: (messageId) => deletions.has(messageId) || page.deleted.isRecentlyDeleted(messageId),
    heardUpTo: sync.heardUpTo,
  })

  /** Seen is only what stands in the list of a page that somebody looks at. */
  function markSeen(): void {
    const seq = sync.completeUpTo()
    if (!page.isVisible() || seq <= seenUpTo) return
    seenUpTo = seq
    api.markSeen(conversationId, seq)
    const countNone = () => page.isVisible() && setConversationUnread(cache, conversationId, 0)
    countNone()
    for (const { promise } of listsOnTheirWay(cache))
      if (promise) void whileOpen(promise, countNone)
  }

  function unlessDeleted(message: ChatMessage): ChatMessage {
    const deletedAt = deletions.get(message._id)
    return deletedAt ? tombstone(message, deletedAt) : message
  }

  /** An older page that is on its way brings its messages as they were before. */
  function nowAndAfterOlderPage(apply: () => void): void {
    apply()
    const loading = page.reads.olderOnItsWay(conversationId)
    if (loading) void whileOpen(loading, apply)
  }

  function hearMessages(wires: WireMessage[]): void {
    const held = cachedMessagePages(cache, conversationId) ?? []
    const messages = wires
      .filter((wire) => wire.conversationId === conversationId)
      .map((wire) => unlessDeleted(normaliseMessage(wire)))
    if (messages.length === 0) return
    const added = messages.filter(
      ({ _id, editedAt, deletedAt }) => !findMessage(held, _id) && !editedAt && !deletedAt,
    )
    for (const message of added) clock.hear(message)
    nowAndAfterOlderPage(() => sync.receive(messages))
    elsewhere.hear(messages)
    if (messages.some(({ type }) => isFamilyMessageType(type))) {
      void cache.invalidateQueries({ queryKey: queryKeys.familyMembers.all })
    }
    for (const { senderId } of added)
      if (senderId) page.activity.clearActor(conversationId, senderId)
    ringFor(added)
    const highest = highestSeq(messages)
    if (highest > seenUpTo) api.markDelivered(conversationId, highest)
  }

  function ringFor(added: ChatMessage[]): void {
    const selfId = page.selfId()
    const fromOthers = added.filter(({ senderId }) => senderId && senderId !== selfId)
    const last = fromOthers[fromOthers.length - 1]
    if (!last || !page.isVisible()) return
    const isMentioned = fromOthers.some(
      ({ text }) => selfId && page.mentions.mentionsUser(conversationId, text, selfId),
    )
    if (!page.levels.shouldNotify(conversationId, isMentioned)) return
    page.ring(displayNameFor({ name: last.senderName, userId: last.senderId }))
  }

  function hearDeletion({ messageId, scope }: DeletedMessage & { messageId: string }): void {
    if (scope === 'everyone') {
      const deletedAt = new Date(clock.now()).toISOString()
      deletions.set(messageId, deletedAt)
      nowAndAfterOlderPage(() => sync.change(deletion(messageId, deletedAt)))
    } else {
      page.deleted.markRecentlyDeleted(messageId)
      sync.change(removal(messageId))
    }
    elsewhere.dropGoneMedia()
    void invalidateConversations(cache)
  }

  /** A message that only a notice tells of shows that the service sends no events. */
  function hearNotice({ conversationId: id, messageId = '' }: NotificationMessagePayload): void {
    if (id !== conversationId) return
    noticed.add(messageId)
    noticeTimer ??= clock.setTimeout(() => {
      const held = cachedMessagePages(cache, conversationId) ?? []
      const isMissing = [...noticed].some((each) => !findMessage(held, each))
      noticed.clear()
      noticeTimer = null
      if (!isMissing) return
      subscription.forget()
      missed()
      subscribe()
      void readMissed()
    }, NOTICE_LEAD_MS)
  }

  /** Passes on how far somebody else has got in this conversation. */
  const hearReceipt =
    (raise: (conversationId: string, seq: number) => void) => (receipt: Receipt) => {
      const { userId, upToSeq } = receipt
      if (receipt.conversationId && receipt.conversationId !== conversationId) return
      if (userId && userId !== page.selfId() && typeof upToSeq === 'number') {
        raise(conversationId, upToSeq)
      }
    }

  /** Lets through only the events about a message of this conversation. */
  const ofThis =
    <Event extends { conversationId?: string; messageId?: string }>(
      listener: (event: Event & { messageId: string }) => void,
    ) =>
    (event: Event) => {
      if (event?.conversationId === conversationId && event.messageId) {
        listener(event as Event & { messageId: string })
      }
    }

  function missed(): void {
    sync.missed()
    elsewhere.readMediaAgain()
  }

  function readAnew(): void {
    missed()
    void sync.catchUp()
    readReceipts()
  }

  /** Events come while the page is visible; before that, some may have been missed. */
  function subscribe(): void {
    if (subscription.isStarted() || !api.isConnected() || !page.isVisible()) return
    missed()
    if (seenUpTo > 0) api.markSeen(conversationId, seenUpTo)
    subscription.start()
    void subscription.settled().then(readReceipts)
  }

  /** Waits for the subscription first: no event tells of what was sent before it. */
  async function readMissed(): Promise<void> {
    await subscription.settled()
    await sync.catchUp()
  }

  /** Reads the conversation lists, too: whoever was away has also missed what happened elsewhere. */
  async function catchUp(): Promise<void> {
    if (isCatchingUp) return
    isCatchingUp = true
    await readMissed()
    isCatchingUp = false
    if (!isClosed) await invalidateConversations(cache)
  }

  function followConnection(state: string): void {
    subscription.forget()
    if (state !== 'connected') return
    subscribe()
    void catchUp()
  }

  function followVisibility(): void {
    if (!page.isVisible()) {
      subscription.end()
      return
    }
    markSeen()
    subscribe()
    void catchUp()
  }

  /** Answers that come after the window has closed may be for somebody who has signed out. */
  async function whileOpen<Answer>(
    question: Promise<Answer>,
    use: (answer: Answer) => void,
  ): Promise<void> {
    const answer = await question.catch(() => null)
    if (answer !== null && !isClosed) use(answer)
  }

  function readReceipts(): void {
    void whileOpen(page.settings.getReceipts(conversationId), (receipts) =>
      page.receipts.getState().hydrateReceipts(conversationId, receipts, page.selfId()),
    )
  }

  function readSurroundings(): void {
    const { rest, settings, levels } = page
    void whileOpen(readMuteState(conversationId, cache, settings.getMute), (mute) =>
      levels.setConversationMuteState(conversationId, mute?.muted === true, mute?.muteUntil),
    )
    void whileOpen(rest.getUnread(conversationId), ({ lastSeq }) => {
      if (lastSeq) sync.hear(lastSeq)
    })
  }

  const { setPeerSeen, setPeerDelivered } = page.receipts.getState()
  const listeners = [
    api.onMessages(hearMessages),
    api.onDeleted(ofThis(hearDeletion)),
    api.onSeen(hearReceipt(setPeerSeen)),
    api.onDelivered(hearReceipt(setPeerDelivered)),
    api.onReactionToggled(
      ofThis(({ messageId, reactions }) => sync.change(newReactions(messageId, reactions))),
    ),
    api.onCommentAdded(ofThis(({ messageId }) => sync.change(oneMoreComment(messageId)))),
    api.onEdited(() => {
      sync.edited()
      void sync.catchUp()
    }),
    page.onNotice(hearNotice),
    page.onSocketState(followConnection),
    page.onVisibility(followVisibility),
    page.onReturn(() => void catchUp()),
    page.onRest((id) => {
      if (id === conversationId) sync.moved()
    }),
  ]
  subscribe()
  void readMissed()
  readSurroundings()

  return () => {
    isClosed = true
    for (const stopListening of listeners) stopListening()
    outgoing.stop()
    sync.stop()
    elsewhere.stop()
    clock.clearTimeout(noticeTimer)
    subscription.end()
    page.levels.clearConversationMuteState(conversationId)
  }
}
