import { hashKey, type QueryClient } from '@tanstack/react-query'
import { queryKeys } from '#core/cache/query-keys.ts'
import type { Clock } from '#core/page/clock.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { cachedMessagePages, updateMessagePages } from '../messages/message-cache.ts'
import {
  applyServerMessages,
  completeUpTo,
  findMessage,
  highestSeq,
  lowestSeq,
  type MessagePage,
  oldestSeq,
  raiseCompleteUpTo,
  supersedes,
} from '../messages/message-pages.ts'
import { applyReading } from '../messages/message-readings.ts'
import { createStaleMessages, type Stretch } from './stale-messages.ts'

const PAGE_SIZE = 100
const MOST_PAGES = 20

const FIRST_RETRY_MS = 1000
const LONGEST_RETRY_MS = 60_000

export interface SyncPage {
  cache: QueryClient
  clock: Clock
  /** The messages that follow on a sequence. */
  readAfter(seq: number, limit: number): Promise<ChatMessage[]>
  isRecentlyDeleted(messageId: string): boolean
  /** Reads the newest page of the list again, with all that has changed in it. */
  readNewest(): Promise<ChatMessage[]>
  /** Reads loaded messages before a sequence again. Returns where to go on. */
  renewOlder(beforeSeq: number): Promise<number>
  /** The messages that the reader sees, or null when nobody can tell. */
  inView(): readonly Stretch[] | null
  /** Whether an older page is on its way, and may be older than what was missed. */
  isLoadingOlder(): boolean
  /** Whoever says no calls `run` when that changes. */
  mayRead(): boolean
  /** Called when the list was read, or holds more. */
  onProgress(): void
  /** Called before reading; what it returns, once the list lacks nothing of before. */
  beforeCatchUp(): () => void
}

/**
 * Keeps the messages of an open conversation without a gap, whatever the connection misses. The
 * list's mark, `completeUpTo`, rises only with what the list holds: live messages that follow on it,
 * and pages read from it. What lies above the mark is read again from there.
 */
export function createMessageSync(conversationId: string, page: SyncPage) {
  const { cache, clock } = page
  const queryKey = queryKeys.messages.list(conversationId)
  const queryHash = hashKey(queryKey)

  /** How often messages, or changes of them, may have been missed, and how many of these times are made up for. */
  let absences = 1
  let settled = 0
  /** The highest sequence that the conversation is known to have. */
  let heard = 0
  /** Messages in the list that wait for others before them. */
  const early = new Set<number>()

  /** Edits, deletions and reactions cannot be asked for: the newest page is read again for them. */
  let isNewestOwed = false
  /** Messages that may have changed while nobody listened. They are read again once they are in view. */
  const stale = createStaleMessages()
  /** How many changes have come: a reading that was on its way meanwhile may lack some. */
  let changes = 0
  let changesWhenReading = 0

  let isRunning = false
  let isStopped = false
  let failures = 0
  /** Null while nobody waits to try again. */
  let retryTimer: unknown = null

  const pages = () => cachedMessagePages(cache, conversationId)
  const isBehind = () => settled < absences || completeUpTo(pages()) < heard || isNewestOwed
  const loaded = (): Stretch => ({
    from: oldestSeq(pages() ?? []),
    below: Number.POSITIVE_INFINITY,
  })
  const staleInView = () => Math.max(0, ...(page.inView() ?? [loaded()]).map(stale.endWithin))
  const isOwed = () => isBehind() || staleInView() > 0

  /** How far the list goes without a gap, once it holds everything up to a sequence. */
  function endFrom(upTo: number): number {
    let end = upTo
    for (const seq of [...early].sort((a, b) => a - b)) {
      if (seq > end + 1) break
      early.delete(seq)
      end = Math.max(end, seq)
    }
    return end
  }

  /** Changes the list once for everything that arrives together. */
  function write(
    messages: ChatMessage[],
    upTo: number,
    apply = (pages: MessagePage[]) => pages,
  ): void {
    const end = endFrom(Math.max(upTo, completeUpTo(pages())))
    updateMessagePages(cache, conversationId, (now) =>
      raiseCompleteUpTo(messages.length > 0 ? apply(now) : now, end),
    )
    page.onProgress()
  }

  /** Reads on from the list's mark. Returns whether it has got to the end of the conversation. */
  async function readMissed(): Promise<boolean> {
    for (let count = 0; count < MOST_PAGES && !isStopped; count++) {
      const before = pages() ?? []
      const known = heard
      const changesBefore = changes
      const after = completeUpTo(before)
      const answer = await page.readAfter(after, PAGE_SIZE)
      if (isStopped) return false
      if (changes > changesBefore) isNewestOwed = true
      const isLast = answer.length < PAGE_SIZE
      // What was there before the question, and is not in the answer, is gone for this person.
      const upTo = Math.max(highestSeq(answer), isLast ? known : 0)
      const messages = answer.filter(({ _id }) => !page.isRecentlyDeleted(_id))
      const reading = { messages, nextSeq: after ? after + 1 : null, beforeSeq: upTo + 1 }
      const rules = { mayBeNewer: () => true, mayBeginAnew: false }
      write(messages, upTo, (now) => applyReading(now, before, reading, rules))
      if (isLast) return true
    }
    return false
  }

  /** Reads the newest page again. Returns whether it joins on to the list, which then lacks nothing. */
  async function readNewest(): Promise<boolean> {
    const [known, changesBefore] = [heard, changes]
    const messages = await page.readNewest()
    if (isStopped) return false
    isNewestOwed = changes > changesBefore
    const last = highestSeq(messages)
    heard = Math.max(heard, last)
    const isJoined = completeUpTo(pages()) >= last
    if (!isNewestOwed) stale.clear({ from: lowestSeq(messages), below: Number.POSITIVE_INFINITY })
    write([], isJoined ? known : 0)
    return isJoined
  }

  /** Reads what is in view again, from new to old, and only while nothing newer is missing. */
  async function renewOlder(): Promise<void> {
    for (let count = 0; count < MOST_PAGES; count++) {
      if (isStopped || isBehind() || !page.mayRead()) return
      // Pages that are loaded from now on are true.
      if (!page.isLoadingOlder()) stale.clear({ from: 0, below: loaded().from })
      const below = staleInView()
      if (below === 0) return
      const absencesBefore = absences
      const from = await page.renewOlder(below)
      if (absences === absencesBefore) stale.clear({ from, below })
    }
  }

  /** Reads what may be missing, now or after the reading that is on its way. */
  async function run(): Promise<void> {
    if (isRunning || isStopped || !page.mayRead() || !pages()) return
    // The list's own reading may be older than what is asked now, and must not come after it.
    if (cache.getQueryState(queryKey)?.fetchStatus === 'fetching') return
    clock.clearTimeout(retryTimer)
    retryTimer = null
    isRunning = true
    const settling = absences
    const settle = page.beforeCatchUp()
    try {
      const isComplete = (isNewestOwed && (await readNewest())) || (await readMissed())
      if (isComplete) {
        settled = settling
        settle()
      }
      await renewOlder()
      failures = 0
    } catch {
      failures++
    }
    isRunning = false
    if (!isStopped && isOwed()) {
      const delay = Math.min(FIRST_RETRY_MS * 2 ** failures, LONGEST_RETRY_MS)
      retryTimer = clock.setTimeout(() => {
        retryTimer = null
        void run()
      }, delay)
    }
  }

  /** Reads the list for the first time, or leaves that to the reading that is on its way. */
  function readFirst(): void {
    void cache.refetchQueries({ queryKey, exact: true }, { cancelRefetch: false })
  }

  function outdated(): void {
    changes++
    isNewestOwed = true
  }

  const stopWatching = cache.getQueryCache().subscribe((event) => {
    if (event.type !== 'updated' || event.query.queryHash !== queryHash) return
    if (event.action.type === 'fetch') changesWhenReading = changes
    if (event.action.type === 'error' && isOwed()) void run()
    if (event.action.type !== 'success') return
    heard = Math.max(heard, ...(pages() ?? []).map(({ byId }) => highestSeq(Object.values(byId))))
    if (changes > changesWhenReading) isNewestOwed = true
    page.onProgress()
    if (isOwed()) void run()
  })

  return {
    run,
    /** Nobody has listened for a while: messages may be missing, and known ones may have changed. */
    missed(): void {
      absences++
      stale.markAll()
      outdated()
      // The list gives up after a few attempts; whoever was away for longer finds it empty.
      if (!pages()) readFirst()
    },
    /** A message was edited, nobody knows which. */
    edited(): void {
      absences++
      stale.markAll()
      outdated()
    },
    /** The reader has come to other messages. */
    moved(): void {
      if (isOwed()) void run()
    },
    /** The conversation has messages up to here, whether they have arrived or not. */
    hear(seq: number): void {
      heard = Math.max(heard, seq)
      if (isOwed()) void run()
    },
    heardUpTo: () => heard,
    completeUpTo: () => completeUpTo(pages()),
    /** Messages have arrived live. */
    receive(messages: ChatMessage[]): void {
      heard = Math.max(heard, highestSeq(messages))
      const held = pages()
      if (!held) {
        // The first reading has failed, or is on its way and may lack them.
        changes++
        readFirst()
        return
      }
      const end = completeUpTo(held)
      const fitting = messages.flatMap((message) => {
        const { _id, serverSeq } = message
        const kept = findMessage(held, _id)
        if (kept) {
          changes++
          // Reactions and comments have events of their own, which a late copy knows nothing of.
          const { reactions, commentCount } = message.deletedAt ? message : kept
          return supersedes(message, kept) ? [{ ...message, reactions, commentCount }] : []
        }
        // An unknown message of before is older than the list, or was taken out of it.
        const isNew = (!serverSeq || serverSeq > end) && !page.isRecentlyDeleted(_id)
        return isNew ? [message] : []
      })
      for (const { serverSeq } of fitting) if (serverSeq) early.add(serverSeq)
      write(fitting, 0, (now) => applyServerMessages(now, fitting))
      if (isOwed() && retryTimer === null) void run()
    },
    /** A live event has changed a message. */
    change(transform: (pages: MessagePage[]) => MessagePage[]): void {
      changes++
      updateMessagePages(cache, conversationId, transform)
    },
    stop(): void {
      isStopped = true
      clock.clearTimeout(retryTimer)
      stopWatching()
    },
  }
}
