/*
 * Keeps the cached messages of one open conversation in step with the chat service. Events go to
 * the message sync, which changes the cached pages; its progress settles outgoing messages and
 * reports what has been seen. Whatever may have happened without a subscription is fetched over
 * HTTP, once the subscription is answered or has taken too long. A change of connection or
 * visibility starts that sequence again, subscribing first and catching up after. Closing stops
 * the listeners and drops answers that are still on their way.
 */
import type { QueryClient } from '@tanstack/react-query'
import { setConversationPreview, setConversationUnread } from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import type { Clock } from '#core/page/clock.ts'
import { wait } from '#core/page/clock.ts'
import { displayNameFor } from '#core/people/display-name.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { isFamilyMessageType } from '#lib/family-messages.ts'
import type {
  ConversationSettingsApi,
  ConversationsRestApi,
} from '../conversations/conversations-client.ts'
import type { DeletedMessages } from '../messages/deleted-messages.ts'
import { cachedMessagePages, invalidateConversations } from '../messages/message-cache.ts'
import { findMessage, highestSeq } from '../messages/message-pages.ts'
import type { MessageReads } from '../messages/message-reads.ts'
import { normaliseMessage, type WireMessage } from '../messages/message-records.ts'
import type { ChatV2Api, DeletedMessage, Receipt } from '../operations/chat-v2-api.ts'
import type { Mentions } from '../outbox/mentions.ts'
import type { Outbox } from '../outbox/outbox.ts'
import type { OutboxStore } from '../outbox/outbox-store.ts'
import type { ActivityState } from './activity.ts'
import { deletion, newReactions, oneMoreComment, removal } from './message-changes.ts'
import { createMessageSync } from './message-sync.ts'
import { readMuteState } from './mute-state.ts'
import type { NotifyLevels } from './notify-level.ts'
import { createOutgoing } from './outgoing.ts'
import type { ReceiptsStore } from './receipts.ts'

/** Without an answer the subscription may still stand; the catch-up need not wait for it. */
const SUBSCRIBE_PATIENCE_MS = 2000

/** What an open conversation needs of the client around it. A test makes several. */
export interface LivePage {
  cache: QueryClient
  clock: Clock
  api: ChatV2Api
  onSocketState(listener: (state: string) => void): () => void
  rest: Pick<ConversationsRestApi, 'getMessages' | 'getUnread'>
  settings: Pick<ConversationSettingsApi, 'getMute' | 'getReceipts'>
  reads: Pick<MessageReads, 'readAgain'>
  deleted: Pick<DeletedMessages, 'isRecentlyDeleted' | 'markRecentlyDeleted'>
  outboxStore: OutboxStore
  outbox: Pick<Outbox, 'retryFailedOutboxEntries'>
  receipts: ReceiptsStore
  levels: NotifyLevels
  activity: Pick<ActivityState, 'clearActor'>
  mentions: Pick<Mentions, 'mentionsUser'>
  selfId(): string | null
  isVisible(): boolean
  onVisibility(listener: () => void): () => void
  /** The window got the focus, came back online, or returned from the browser's page cache. */
  onReturn(listener: () => void): () => void
  /** A message that nobody has to look for. */
  ring(senderName: string): void
  attachmentText(): string
}

/** Keeps a conversation current while its window is open. Returns how to close it. */
export function openLiveConversation(conversationId: string, page: LivePage): () => void {
  const { cache, clock, api } = page
  // The highest sequence reported as seen. It only rises, which keeps the same position from being
  // reported at each progress.
  let seenUpTo = 0
  // True from the moment the subscription is asked for, not from its answer; `isSubscribing`
  // covers the time between.
  let isSubscribed = false
  let isClosed = false
  /** Settles once the service sends events. */
  let subscription: Promise<unknown> = Promise.resolve()
  let isSubscribing = false
  let isCatchingUp = false

  // The sync and `outgoing` call each other. `outgoing` is declared only below, so these callbacks
  // must not run while the sync is being created.
  const sync = createMessageSync(conversationId, {
    cache,
    clock,
    // What is read before the service sends events may lack what comes in between.
    mayRead: () => page.isVisible() && !isSubscribing,
    async readAfter(afterSeq, limit) {
      const { messages } = await page.rest.getMessages(conversationId, { afterSeq, limit })
      return messages.map(normaliseMessage)
    },
    isRecentlyDeleted: page.deleted.isRecentlyDeleted,
    readNewest: () => page.reads.readAgain(conversationId),
    onNew: showInLists,
    onProgress() {
      outgoing.settleListed()
      markSeen()
    },
    beforeCatchUp: () => outgoing.beforeCatchUp(),
  })
  const outgoing = createOutgoing(conversationId, { ...page, catchUp: () => void sync.run() })

  /** Seen is only what stands in the list of a page that somebody looks at. */
  function markSeen(): void {
    // Counts only as far as the list has no gap. With 100 of 250 missed messages fetched and a
    // live one behind them, seen rises by 100, not by 251.
    const seq = sync.completeUpTo()
    if (!page.isVisible() || seq <= seenUpTo) return
    seenUpTo = seq
    api.markSeen(conversationId, seq)
    setConversationUnread(cache, conversationId, 0)
  }

  function showInLists(messages: ChatMessage[]): void {
    // Needs at least one message, since `reduce` without a start value throws on an empty list.
    // Without a sequence a message counts as 0 here, and of equals the later one wins. In the
    // check below a missing sequence counts as the newest of all.
    const newest = messages.reduce((a, b) => ((b.serverSeq ?? 0) >= (a.serverSeq ?? 0) ? b : a))
    // Missed messages come after those that arrived since.
    if ((newest.serverSeq ?? Infinity) < sync.heardUpTo()) return
    // An attachment goes before the text, so a picture with a caption is previewed as an
    // attachment.
    const text = newest.attachments.length > 0 ? page.attachmentText() : newest.text
    const createdAt = newest.createdAt || new Date(clock.now()).toISOString()
    // When the preview cannot be set, the lists are read again instead.
    if (!setConversationPreview(cache, conversationId, { text, createdAt })) {
      void cache.invalidateQueries({ queryKey: queryKeys.conversations.lists() })
    }
  }

  function hearMessages(wires: WireMessage[]): void {
    // Has to be taken before `sync.receive` puts the messages into the cache, or none of them
    // would count as added.
    const held = cachedMessagePages(cache, conversationId) ?? []
    const messages = wires
      .filter((wire) => wire.conversationId === conversationId)
      .map(normaliseMessage)
    if (messages.length === 0) return
    // An edited message is no news even if the list lacks it, so it neither rings nor clears
    // anybody's activity.
    const added = messages.filter(({ _id, editedAt }) => !findMessage(held, _id) && !editedAt)
    sync.receive(messages)
    if (messages.some(({ type }) => isFamilyMessageType(type))) {
      void cache.invalidateQueries({ queryKey: queryKeys.familyMembers.all })
    }
    for (const { senderId } of added)
      if (senderId) page.activity.clearActor(conversationId, senderId)
    ringFor(added)
    // Comes after `sync.receive`, which may have reported these messages as seen through
    // `markSeen`. What is seen needs no report of delivery, so this is for hidden pages and for
    // messages behind a gap.
    const highest = highestSeq(messages)
    if (highest > seenUpTo) api.markDelivered(conversationId, highest)
  }

  // Rings at most once for a batch, with the name of the last sender. A mention in any of the
  // messages counts: if the first of three mentions the reader, the level is asked as for a
  // mention, though the third sender is named.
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

  // Deleted for everyone, a message stays in the list as a trace; otherwise it is removed.
  function hearDeletion({ messageId, scope }: DeletedMessage & { messageId: string }): void {
    if (scope === 'everyone') {
      sync.change(deletion(messageId, new Date(clock.now()).toISOString()))
    } else {
      // Remembered before the removal, so that an answer already on its way does not put the
      // message back.
      page.deleted.markRecentlyDeleted(messageId)
      sync.change(removal(messageId))
    }
    // The deleted message may have been the preview or among the unread ones, which only a new
    // reading can tell.
    void invalidateConversations(cache)
  }

  /** Somebody else has got this far. */
  const hearReceipt =
    (raise: (conversationId: string, seq: number) => void) => (receipt: Receipt) => {
      // A receipt that names no conversation is taken for this one. One's own is passed over, as
      // it says nothing about the others, and so is one without a number.
      const { userId, upToSeq } = receipt
      if (receipt.conversationId && receipt.conversationId !== conversationId) return
      if (userId && userId !== page.selfId() && typeof upToSeq === 'number') {
        raise(conversationId, upToSeq)
      }
    }

  /** Only what is about a message of this conversation. */
  const ofThis =
    <Event extends { conversationId?: string; messageId?: string }>(
      listener: (event: Event & { messageId: string }) => void,
    ) =>
    (event: Event) => {
      if (event?.conversationId === conversationId && event.messageId) {
        listener(event as Event & { messageId: string })
      }
    }

  /** Events come while the page is visible; before that, some may have been missed. */
  function subscribe(): void {
    // A call that comes too early is not remembered: the change of connection or visibility that
    // makes it possible calls again.
    if (isSubscribed || !api.isConnected() || !page.isVisible()) return
    // Set before the answer comes, so that a second call in the meantime does not subscribe twice.
    isSubscribed = true
    sync.missed()
    // Told again, since the last report may have been lost with the connection.
    if (seenUpTo > 0) api.markSeen(conversationId, seenUpTo)
    let isLate = false
    const answer = api.subscribe(conversationId)
    // An answer after 300 ms lets the catch-up begin then. With one after 3000 ms it begins at
    // 2000, and the late answer starts a second reading for what came in between.
    const patience = wait(clock, SUBSCRIBE_PATIENCE_MS).then(() => {
      isLate = true
    })
    const latest = Promise.race([answer, patience])
    // Both are set before `subscribe` returns, so a `readMissed` called right after it waits for
    // this subscription.
    subscription = latest
    isSubscribing = true
    void latest.then(() => {
      // A newer subscription may have taken over meanwhile; the end of an older one must not allow
      // reading for it.
      if (subscription === latest) isSubscribing = false
    })
    void answer.then(() => {
      if (!isLate || isClosed) return
      sync.missed()
      void sync.run()
    })
    // Read only now, so that a receipt raised before the events flow is not lost between the two.
    void subscription.then(readReceipts)
  }

  /** What is sent before the service has heard of the subscription comes with the catch-up. */
  async function readMissed(): Promise<void> {
    // The subscription can be replaced while it is awaited, so this goes on until the one awaited
    // is still the latest. `latest` starts undefined, which makes it wait at least once.
    for (let latest: unknown; latest !== subscription; ) {
      latest = subscription
      await latest
    }
    await sync.run()
  }

  /** Whoever was away has missed what happened elsewhere, too. */
  async function catchUp(): Promise<void> {
    // One return can show itself as focus, visibility and connection together; the calls after the
    // first are dropped while it runs.
    if (isCatchingUp) return
    isCatchingUp = true
    await readMissed()
    isCatchingUp = false
    if (!isClosed) await invalidateConversations(cache)
  }

  function unsubscribe(): void {
    // Without a connection there is nobody to tell, and just the flag is cleared.
    if (isSubscribed && api.isConnected()) api.unsubscribe(conversationId)
    isSubscribed = false
  }

  function followConnection(state: string): void {
    // A new connection knows nothing of the old subscription, so even 'connected' clears the flag;
    // otherwise `subscribe` would return at once.
    isSubscribed = false
    if (state !== 'connected') return
    subscribe()
    void catchUp()
    page.outbox.retryFailedOutboxEntries(conversationId)
  }

  function followVisibility(): void {
    // While hidden, the conversation gets no events. What is missed then comes with the catch-up
    // when the page is looked at again.
    if (!page.isVisible()) {
      unsubscribe()
      return
    }
    // What the list already holds is seen as soon as somebody looks; the rest is marked as the
    // catch-up brings it.
    markSeen()
    subscribe()
    void catchUp()
  }

  /** Answers that come after the window has closed may be for somebody who has signed out. */
  async function whileOpen<Answer>(
    question: Promise<Answer>,
    use: (answer: Answer) => void,
  ): Promise<void> {
    // A failure becomes null and is passed over: what is already shown stays, and nothing is
    // thrown.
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
    // Tells the sync how far the conversation reaches, even if no event has said so. Zero or a
    // missing number is passed over.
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
  ]

  listeners.push(
    api.onEdited(() => {
      sync.outdated()
      void sync.run()
    }),
    page.onSocketState(followConnection),
    page.onVisibility(followVisibility),
    page.onReturn(() => void catchUp()),
  )
  // The listeners already stand, so an event right after the subscription is heard. `readMissed`
  // has to follow, because it waits for the promise set here; without a connection that is the
  // settled one from the beginning.
  subscribe()
  void readMissed()
  readSurroundings()

  return () => {
    // Comes first, so that an answer arriving from now on is dropped. The service is told last,
    // and only over a connection that still stands.
    isClosed = true
    for (const stopListening of listeners) stopListening()
    outgoing.stop()
    sync.stop()
    unsubscribe()
    page.levels.clearConversationMuteState(conversationId)
  }
}
