// Prints, as JSON, what it costs the client to take in many messages, without a screen or a service.
import { QueryClient } from '@tanstack/react-query'
import {
  incrementConversationUnread,
  setConversationPreview,
} from '#core/cache/conversation-lists.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { systemClock } from '#core/page/clock.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { createMessageSync } from '../chat/message-sync.ts'
import { normaliseConversation } from '../conversations/conversation-records.ts'
import { createDeletedMessages } from '../messages/deleted-messages.ts'
import { cachedMessagePages } from '../messages/message-cache.ts'
import { createMessageExpiry } from '../messages/message-expiry.ts'
import { mergeMessagePages } from '../messages/message-pages.ts'
import { toMessagePage } from '../messages/message-readings.ts'
import { normaliseMessage } from '../messages/message-records.ts'

const HELD = 5000
const CONVERSATIONS = 100
const PAGE_SIZE = 100
const CHAT = 'chat'
const START = Date.UTC(2026, 2, 21)
const RUNS = 15
/** Some machines count time in steps of several milliseconds: less than this would say little, or 0. */
const ENOUGH_MS = 50

/** Milliseconds of work: unlike the time on the wall, they are the same on a busy machine. */
function cpuTime(): number {
  const { user, system } = process.threadCpuUsage()
  return (user + system) / 1000
}

const messageAt = (seq: number): ChatMessage =>
  normaliseMessage({
    messageId: `message ${seq}`,
    conversationId: CHAT,
    senderId: `person ${seq % 7}`,
    type: 'text',
    body: `Line ${seq}`,
    createdAt: new Date(START + seq * 60_000).toISOString(),
    serverSeq: seq,
  })

const stretch = (from: number, to: number) =>
  Array.from({ length: to - from }, (_, index) => messageAt(from + index))

/** Milliseconds until an open conversation holds what was missed, each page merged for the screen. */
async function catchUp(missed: number): Promise<number> {
  const cache = new QueryClient()
  const queryKey = queryKeys.messages.list(CHAT)
  const pages = []
  for (let end = HELD + 1; end > 1; end -= PAGE_SIZE) {
    const from = end - PAGE_SIZE
    pages.push(toMessagePage({ messages: stretch(from, end), nextSeq: from > 1 ? from : null }))
  }
  cache.setQueryData(queryKey, pages)
  const all = stretch(HELD + 1, HELD + 1 + missed)
  const stopExpiring = createMessageExpiry({
    cache,
    clock: systemClock,
    deleted: createDeletedMessages(systemClock),
  })(CHAT)
  let shown: ChatMessage[] = []
  const stopShowing = cache.getQueryCache().subscribe(() => {
    shown = mergeMessagePages(cachedMessagePages(cache, CHAT) ?? [])
  })
  const sync = createMessageSync(CHAT, {
    cache,
    clock: systemClock,
    readAfter: async (seq, limit) => all.slice(seq - HELD, seq - HELD + limit),
    readNewest: async () => [],
    isRecentlyDeleted: () => false,
    mayRead: () => true,
    inView: () => null,
    isLoadingOlder: () => false,
    renewOlder: async () => 0,
    onProgress: () => {},
    beforeCatchUp: () => () => {},
  })

  const start = cpuTime()
  await sync.catchUp()
  const duration = cpuTime() - start
  sync.stop()
  stopExpiring()
  stopShowing()
  if (shown.length !== HELD + missed) throw new Error(`Only ${shown.length} messages are shown`)
  return duration
}

/** Milliseconds until the list tells of messages in other chats, as they come one by one. */
async function patchList(messages: number): Promise<number> {
  const cache = new QueryClient()
  const conversations = Array.from({ length: CONVERSATIONS }, (_, index) =>
    normaliseConversation({
      conversationId: `chat ${index}`,
      type: 'group',
      title: `Group ${index}`,
      avatarUrl: null,
    }),
  )
  cache.setQueryData(queryKeys.conversations.list(), { conversations, hasMore: false })
  const start = cpuTime()
  for (let count = 0; count < messages; count++) {
    const conversationId = `chat ${count % CONVERSATIONS}`
    incrementConversationUnread(cache, conversationId)
    const createdAt = new Date(START + count).toISOString()
    setConversationPreview(cache, conversationId, { text: `Line ${count}`, createdAt })
  }
  return cpuTime() - start
}

/** Milliseconds of one run. A short one is repeated until there is enough to divide. */
async function average(run: () => Promise<number>): Promise<number> {
  let sum = 0
  let runs = 0
  for (; sum < ENOUGH_MS; runs++) sum += await run()
  return sum / runs
}

async function median(run: () => Promise<number>): Promise<number> {
  const durations: number[] = []
  for (let count = 0; count < RUNS; count++) durations.push(await average(run))
  return durations.sort((a, b) => a - b)[Math.floor(RUNS / 2)] ?? Number.NaN
}

async function costOf(run: (messages: number) => Promise<number>, messages: number) {
  // Both sizes once, so that neither pays for the engine's warming up.
  await median(() => run(messages / 2))
  const half = await median(() => run(messages / 2))
  const whole = await median(() => run(messages))
  return { whole, growth: whole / half }
}

console.log(
  JSON.stringify({
    catchUp: await costOf(catchUp, 2000),
    patchList: await costOf(patchList, 1000),
  }),
)
