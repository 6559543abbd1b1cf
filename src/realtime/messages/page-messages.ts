import { queryClient } from '#core/cache/query-client.ts'
import { systemClock } from '#core/page/clock.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { toast } from '#ui/toast.ts'
import { conversationSettingsApi } from '../conversations/conversations-client.ts'
import { messagePageFetcher } from '../conversations/message-page-fetcher.ts'
import { createBlockUser } from '../operations/block-user.ts'
import { ChatV2Api } from '../operations/chat-v2-api.ts'
import { createOutcomes } from '../operations/outcomes.ts'
import { chatV2Socket } from '../sockets/page-sockets.ts'
import { createDeletedMessages } from './deleted-messages.ts'
import { createMessageActions } from './message-actions.ts'
import { createMessageExpiry } from './message-expiry.ts'
import { createMessageReads } from './message-reads.ts'
import { isReadBack } from './reading-back.ts'
import { createServiceClock } from './service-clock.ts'

export const serviceClock = createServiceClock(systemClock)

const parts = { cache: queryClient, clock: serviceClock }

export const deletedMessages = createDeletedMessages(systemClock)

export const messageReads = createMessageReads({
  ...parts,
  fetcher: messagePageFetcher,
  deleted: deletedMessages,
  isReadBack,
})

export const watchExpiry = createMessageExpiry({ ...parts, deleted: deletedMessages })

const outcomes = createOutcomes(chatV2Socket, systemClock)

export const MessageActions = createMessageActions({
  ...parts,
  api: ChatV2Api,
  outcomes,
  reads: messageReads,
  deleted: deletedMessages,
  ownUserId: () => useAuthStore.getState().userId,
  showError: toast.error,
  holdPage,
})

export const blockUser = createBlockUser(ChatV2Api, outcomes, conversationSettingsApi)

onSignOut('sockets', outcomes.forget)
onSignOut('stores', MessageActions.forget)
onSignOut('stores', deletedMessages.clear)
