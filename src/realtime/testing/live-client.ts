/*
 * Joins a chat client with an outbox, stores and a notifications socket, and plays the window
 * around them: whether it is visible, when it comes back and where the list rests. Opening a
 * conversation starts its reading and its live updates; `look` and `scrollTo` then change the
 * shared state and tell the listeners. The state changes before the listeners run, as they read it
 * through callbacks. Visibility and view belong to the whole client, not to one conversation.
 */
import { QueryObserver } from '@tanstack/react-query'
import type { Lab } from '../../../services/lab.ts'
import type { FakeClock } from '../../../services/testing/fake-clock.ts'
import { createActivityStore } from '../chat/activity.ts'
import { openLiveConversation } from '../chat/live-conversation.ts'
import { createNotifyLevels } from '../chat/notify-level.ts'
import { createReceiptsStore } from '../chat/receipts.ts'
import type { Stretch } from '../chat/stale-messages.ts'
import { createChatClient } from '../messages/testing/chat-client.ts'
import { createMentions } from '../outbox/mentions.ts'
import { createOutbox } from '../outbox/outbox.ts'
import { createOutboxStore } from '../outbox/outbox-store.ts'
import { createNotificationsSocket } from '../sockets/notifications-socket.ts'

/** A client whose person opens chats, writes, looks away and comes back. */
export function createLiveClient(lab: Lab, clock: FakeClock) {
  const client = createChatClient(lab, clock)
  const outboxStore = createOutboxStore()
  const mentions = createMentions()
  const receipts = createReceiptsStore()
  const levels = createNotifyLevels(clock)
  const activity = createActivityStore(clock)
  const notifications = createNotificationsSocket(client.page, lab.config.apiBaseUrl)
  /** Each file that was attached, with its message. */
  const attached: string[] = []
  // Shares the client's api and socket state, so what cuts that socket reaches the outbox as well.
  const outbox = createOutbox({
    store: outboxStore,
    clock,
    api: client.api,
    onSocketState: client.socket.onStateChange,
    // A message that needs an upload meets this error; attaching a finished upload is only noted
    // down in `attached`.
    uploadAttachment: () => Promise.reject(new Error('There are no uploads here')),
    attachUploadToMessage: async (id, messageId) => void attached.push(`${id} ${messageId}`),
    rest: client.rest,
    mentions,
    holdPage: () => () => {},
  })

  let isVisible = true
  const visibilityListeners = new Set<() => void>()
  const returnListeners = new Set<() => void>()
  const restListeners = new Set<(conversationId: string) => void>()
  // Makes a subscribe function for one set of listeners; calling its result unsubscribes. A set
  // holds the same function once, so subscribing it twice and unsubscribing once removes it.
  const listenIn =
    <Listener>(listeners: Set<Listener>) =>
    (listener: Listener) => {
      listeners.add(listener)
      return () => {
        listeners.delete(listener)
      }
    }
  /** What the person sees of their chat; null is all of it. */
  let view: Stretch | null = null
  /** The senders whose messages were announced. */
  const rung: string[] = []

  return {
    ...client,
    outboxStore,
    outbox,
    mentions,
    receipts,
    levels,
    activity,
    rung,
    attached,
    notifications,

    /** Opens the window of a conversation. Returns how to close it. */
    open(conversationId: string): () => void {
      // The empty subscriber stands in for a screen: an observed query is loaded when needed and
      // is not dropped from the cache as unused.
      const stopReading = new QueryObserver(
        client.cache,
        client.reads.query(conversationId),
      ).subscribe(() => {})
      const stopLiving = openLiveConversation(conversationId, {
        cache: client.cache,
        clock: client.serviceClock,
        api: client.api,
        onSocketState: client.socket.onStateChange,
        onNotice: notifications.onMessage,
        rest: client.rest,
        settings: client.settings,
        reads: client.reads,
        // One stretch becomes a list of one; null stays null and means that everything is in view.
        inView: () => view && [view],
        onRest: listenIn(restListeners),
        deleted: client.deleted,
        outboxStore,
        outbox,
        receipts,
        levels,
        activity: activity.getState(),
        mentions,
        // Asked anew at each call, so a change of user or visibility after opening is noticed.
        selfId: () => client.tab.state().userId,
        isVisible: () => isVisible,
        onVisibility: listenIn(visibilityListeners),
        onReturn: listenIn(returnListeners),
        ring: (senderName) => rung.push(senderName),
        attachmentText: () => 'Attachment',
      })
      const stopExpiring = client.watchExpiry(conversationId)
      // Stops in the reverse order of starting. Until this is called, the conversation keeps its
      // listeners in the sets above.
      return () => {
        stopExpiring()
        stopLiving()
        stopReading()
      }
    },

    // Doesn't compare with the state before: "here" twice in a row calls the visibility and the
    // return listeners both times.
    look(away: 'away' | 'here'): void {
      isVisible = away === 'here'
      // Goes over a copy, as a listener may subscribe or unsubscribe while it runs.
      for (const listener of [...visibilityListeners]) listener()
      // A window that comes back gets the focus, too.
      if (isVisible) for (const listener of [...returnListeners]) listener()
    },

    /** Comes to rest at some messages. */
    scrollTo(conversationId: string, messages: Stretch | null): void {
      // The id goes to the listeners only; the view itself is kept once and holds for each open
      // conversation.
      view = messages
      for (const listener of [...restListeners]) listener(conversationId)
    },

    /** What stands in the list, as people compare it. */
    texts: (conversationId: string) => client.messages(conversationId).map(({ text }) => text),
  }
}

export type LiveClient = ReturnType<typeof createLiveClient>
