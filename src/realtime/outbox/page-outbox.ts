import { systemClock } from '#core/page/clock.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { attachUploadToMessage, uploadAttachment } from '#uploads/page-uploads.ts'
import { conversationsRestApi } from '../conversations/conversations-client.ts'
import { ChatV2Api } from '../operations/chat-v2-api.ts'
import { chatV2Socket } from '../sockets/page-sockets.ts'
import { createMentions } from './mentions.ts'
import { createOutbox } from './outbox.ts'
import { useOutboxStore } from './page-outbox-store.ts'

const mentions = createMentions()

export const { registerMentionMembers, clearMentionMembers, mentionsUser } = mentions

const outbox = createOutbox({
  store: useOutboxStore,
  clock: systemClock,
  api: ChatV2Api,
  onSocketState: chatV2Socket.onStateChange,
  uploadAttachment,
  attachUploadToMessage,
  rest: conversationsRestApi,
  mentions,
  holdPage,
})

export const { enqueueOutgoingMessage, retryOutboxEntry, discardOutboxEntry, settleStored } = outbox

onSignOut('stores', outbox.rest)
onSignOut('words', outbox.clear)
onSignOut('stores', mentions.clear)
