import { QueryClient } from '@tanstack/react-query'
import { createHttpClient } from '#core/http/http-client.ts'
import type { Lab } from '../../../../services/lab.ts'
import type { FakeClock } from '../../../../services/testing/fake-clock.ts'
import { createConversationsClient } from '../../conversations/conversations-client.ts'
import { createMessagePageFetcher } from '../../conversations/message-page-fetcher.ts'
import { createChatV2Api } from '../../operations/chat-v2-api.ts'
import { createOutcomes } from '../../operations/outcomes.ts'
import { createChatV2Socket } from '../../sockets/chat-v2-socket.ts'
import { createLabPage } from '../../sockets/testing/lab-page.ts'
import { createDeletedMessages } from '../deleted-messages.ts'
import { createMessageActions } from '../message-actions.ts'
import { cachedMessagePages } from '../message-cache.ts'
import { createMessageExpiry } from '../message-expiry.ts'
import { mergeMessagePages } from '../message-pages.ts'
import { createMessageReads } from '../message-reads.ts'
import { createServiceClock } from '../service-clock.ts'

/** One person's client without its screens, joined to a lab in the same process. */
export function createChatClient(lab: Lab, clock: FakeClock) {
  const world = createLabPage(lab, clock)
  const { apiBaseUrl } = lab.config
  const socket = createChatV2Socket(world.page, `${apiBaseUrl}/chat-v2`)
  const operations = createChatV2Api(socket, clock)
  const api = operations.ChatV2Api
  const http = createHttpClient(lab.fetch, world.tab, clock)
  const { conversationsRestApi, conversationSettingsApi } = createConversationsClient(
    http,
    apiBaseUrl,
  )
  const cache = new QueryClient({ defaultOptions: { queries: { retry: false } } })
  const deleted = createDeletedMessages(clock)
  const serviceClock = createServiceClock(clock)
  const fetcher = createMessagePageFetcher(conversationsRestApi)
  let isReadBack = false
  const reads = createMessageReads({
    ...{ cache, clock: serviceClock, fetcher, deleted },
    isReadBack: () => isReadBack,
  })
  const outcomes = createOutcomes(socket, clock)
  /** What the person was told. */
  const errors: string[] = []
  let holds = 0

  return {
    ...world,
    ...operations,
    api,
    socket,
    http,
    cache,
    deleted,
    reads,
    serviceClock,
    outcomes,
    errors,
    holdsPage: () => holds > 0,
    rest: conversationsRestApi,
    settings: conversationSettingsApi,
    watchExpiry: createMessageExpiry({ cache, clock: serviceClock, deleted }),
    actions: createMessageActions({
      cache,
      clock,
      api,
      outcomes,
      reads,
      deleted,
      ownUserId: () => world.tab.state().userId,
      showError: (text) => errors.push(text),
      holdPage() {
        holds++
        return () => holds--
      },
    }),

    async connect(phone: string): Promise<void> {
      socket.connect(world.signIn(phone))
      await clock.settle()
    },

    /** Whether the person reads further up, or has the newest messages in view. */
    readBack(isSo: boolean): void {
      isReadBack = isSo
    },

    /** Reads a conversation as its window does when it opens. */
    read: (conversationId: string) =>
      cache.fetchQuery({ ...reads.query(conversationId), staleTime: 0 }),

    messages: (conversationId: string) =>
      mergeMessagePages(cachedMessagePages(cache, conversationId) ?? []),
  }
}

export type ChatClient = ReturnType<typeof createChatClient>
