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
import { createRepeatedReading } from './repeated-reading.ts'
import { createStaleMessages, type Stretch } from './stale-messages.ts'

const PAGE_SIZE = 100
/** So many are read in one go. */
const MOST_PAGES = 20

interface SyncParts {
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
  /** Whoever says no calls `catchUp` when that changes. */
  mayRead(): boolean
  /** Called when the list was read, or holds more. */
  onProgress(): void
  /** Called before reading; what it returns, once the list lacks nothing of before. */
  beforeCatchUp(): () => void
}

/**
 * Keeps the messages of an open conversation whole and current, whatever the connection misses.
 *
 * Whole: the list has a mark, `completeUpTo`, up to which it lacks nothing. The mark rises only with what
 * the list holds, and what lies above it is read from there.
 *
 * Current: the service can't be asked for edits, deletions and reactions. After a time without events the
 * newest page is read again, and each older message once it is in view.
 */
export function createMessageSync(conversationId: string, parts: SyncParts) {
  const { cache, clock } = parts
  const queryKey = queryKeys.messages.list(conversationId)
  const queryHash = hashKey(queryKey)
  const pages = () => cachedMessagePages(cache, conversationId)

  /** How often events may have been missed, and how many of these times are made up for. */
  let absences = 1
  let absencesMadeUpFor = 0
  /** The highest sequence that the conversation is known to have. */
  let heardUpTo = 0
  /** Sequences that the list holds above its mark: others before them are missing. */
  const beyondGap = new Set<number>()

  /** Counts what has changed live: a reading that was on its way meanwhile may lack it. */
  let changes = 0
  let changesBeforeListRead = 0
  let isNewestPageStale = false
  /** Messages that may have changed while nobody listened. */
  const stale = createStaleMessages()

  const isBehind = () =>
    absencesMadeUpFor < absences || completeUpTo(pages()) < heardUpTo || isNewestPageStale
  const loaded = (): Stretch => ({
    from: oldestSeq(pages() ?? []),
    below: Number.POSITIVE_INFINITY,
  })
  /** Where the stale messages in view end; 0 if there are none. */
  const endOfStaleInView = () => Math.max(0, ...(parts.inView() ?? [loaded()]).map(stale.endWithin))
  const isOwed = () => isBehind() || endOfStaleInView() > 0

  const reading = createRepeatedReading({
    clock,
    // The list's own reading may be older than what is asked now, and must not come after it.
    mayRead: () =>
      parts.mayRead() &&
      pages() !== undefined &&
      cache.getQueryState(queryKey)?.fetchStatus !== 'fetching',
    read: readAllOwed,
    isOwed,
  })

  function catchUpIfOwed(): void {
    if (isOwed()) void reading.start()
  }

  async function readAllOwed(): Promise<void> {
    const absencesBefore = absences
    const onWhole = parts.beforeCatchUp()
    const isWhole = (isNewestPageStale && (await renewNewest())) || (await readMissed())
    if (isWhole) {
      absencesMadeUpFor = absencesBefore
      onWhole()
    }
    await renewInView()
  }

  /** Reads the newest page again. Returns whether it joins on to the list, which then lacks nothing. */
  async function renewNewest(): Promise<boolean> {
    const [heardBefore, changesBefore] = [heardUpTo, changes]
    const messages = await parts.readNewest()
    if (reading.isStopped()) return false
    isNewestPageStale = changes > changesBefore
    if (!isNewestPageStale) {
      stale.clear({ from: lowestSeq(messages), below: Number.POSITIVE_INFINITY })
    }
    const last = highestSeq(messages)
    heardUpTo = Math.max(heardUpTo, last)
    const isJoined = completeUpTo(pages()) >= last
    updateList(isJoined ? heardBefore : 0)
    return isJoined
  }

  /** Reads on from the mark. Returns whether it has got to the end of the conversation. */
  async function readMissed(): Promise<boolean> {
    for (let count = 0; count < MOST_PAGES && !reading.isStopped(); count++) {
      if (await readNextPage()) return true
    }
    return false
  }

  /** Reads what follows on the mark. Returns whether the conversation ends there. */
  async function readNextPage(): Promise<boolean> {
    const before = pages() ?? []
    const mark = completeUpTo(before)
    const [heardBefore, changesBefore] = [heardUpTo, changes]
    const answer = await parts.readAfter(mark, PAGE_SIZE)
    if (reading.isStopped()) return false
    if (changes > changesBefore) isNewestPageStale = true

    const isLast = answer.length < PAGE_SIZE
    // What was there before the question, and is not in the answer, is gone for this person.
    const readUpTo = Math.max(highestSeq(answer), isLast ? heardBefore : 0)
    const messages = answer.filter(({ _id }) => !parts.isRecentlyDeleted(_id))
    const stretch = { messages, nextSeq: mark ? mark + 1 : null, beforeSeq: readUpTo + 1 }
    const rules = { mayBeNewer: () => true, mayBeginAnew: false }
    updateList(readUpTo, (now) =>
      messages.length > 0 ? applyReading(now, before, stretch, rules) : now,
    )
    return isLast
  }

  /** Reads stale messages in view again, from new to old, and only while nothing newer is missing. */
  async function renewInView(): Promise<void> {
    for (let count = 0; count < MOST_PAGES; count++) {
      if (reading.isStopped() || isBehind() || !parts.mayRead()) return
      // Pages that are loaded from now on are true.
      if (!parts.isLoadingOlder()) stale.clear({ from: 0, below: loaded().from })
      const below = endOfStaleInView()
      if (below === 0) return
      const absencesBefore = absences
      const from = await parts.renewOlder(below)
      if (absences === absencesBefore) stale.clear({ from, below })
    }
  }

  /** Changes the list once for everything that arrives together. It then lacks nothing up to `wholeUpTo`. */
  function updateList(wholeUpTo: number, change = (now: MessagePage[]) => now): void {
    const mark = skipHeld(Math.max(wholeUpTo, completeUpTo(pages())))
    updateMessagePages(cache, conversationId, (now) => raiseCompleteUpTo(change(now), mark))
    parts.onProgress()
  }

  /** Moves a mark on over what the list holds behind it, as far as there is no gap. */
  function skipHeld(mark: number): number {
    let end = mark
    for (const seq of [...beyondGap].sort((a, b) => a - b)) {
      if (seq > end + 1) break
      beyondGap.delete(seq)
      end = Math.max(end, seq)
    }
    return end
  }

  /** Reads the list for the first time, or leaves that to the reading that is on its way. */
  function readFirst(): void {
    void cache.refetchQueries({ queryKey, exact: true }, { cancelRefetch: false })
  }

  const stopWatching = cache.getQueryCache().subscribe((event) => {
    if (event.type !== 'updated' || event.query.queryHash !== queryHash) return
    if (event.action.type === 'fetch') changesBeforeListRead = changes
    if (event.action.type === 'error') catchUpIfOwed()
    if (event.action.type === 'success') hearListRead()
  })

  function hearListRead(): void {
    const held = (pages() ?? []).map(({ byId }) => highestSeq(Object.values(byId)))
    heardUpTo = Math.max(heardUpTo, ...held)
    if (changes > changesBeforeListRead) isNewestPageStale = true
    parts.onProgress()
    catchUpIfOwed()
  }

  /** What the list takes of messages that have arrived live. */
  function fittingInto(held: MessagePage[], messages: ChatMessage[]): ChatMessage[] {
    const mark = completeUpTo(held)
    return messages.flatMap((message) => {
      const { _id, serverSeq } = message
      const kept = findMessage(held, _id)
      if (kept) {
        changes++
        return supersedes(message, kept) ? [withLiveCounts(message, kept)] : []
      }
      // An unknown message below the mark is older than the list, or was taken out of it.
      const isNew = (!serverSeq || serverSeq > mark) && !parts.isRecentlyDeleted(_id)
      return isNew ? [message] : []
    })
  }

  /** Messages were edited, or may have been while nobody listened: nobody knows which. */
  function edited(): void {
    absences++
    changes++
    isNewestPageStale = true
    stale.markAll()
  }

  return {
    /** Reads what may be missing, now or after the reading that is on its way. */
    catchUp: reading.start,
    edited,
    /** Nobody has listened for a while: messages may be missing, and known ones may have changed. */
    missed(): void {
      edited()
      // The list gives up after a few attempts; whoever was away for longer finds it empty.
      if (!pages()) readFirst()
    },
    /** The reader has come to other messages. */
    moved: catchUpIfOwed,
    /** The conversation has messages up to here, whether they have arrived or not. */
    hear(seq: number): void {
      heardUpTo = Math.max(heardUpTo, seq)
      catchUpIfOwed()
    },
    heardUpTo: () => heardUpTo,
    completeUpTo: () => completeUpTo(pages()),
    /** Messages have arrived live. */
    receive(messages: ChatMessage[]): void {
      heardUpTo = Math.max(heardUpTo, highestSeq(messages))
      const held = pages()
      if (!held) {
        // The first reading has failed, or is on its way and may lack them.
        changes++
        readFirst()
        return
      }
      const fitting = fittingInto(held, messages)
      for (const { serverSeq } of fitting) if (serverSeq) beyondGap.add(serverSeq)
      updateList(0, (now) => applyServerMessages(now, fitting))
      if (!reading.isWaiting()) catchUpIfOwed()
    },
    /** A live event has changed a message. */
    change(transform: (pages: MessagePage[]) => MessagePage[]): void {
      changes++
      updateMessagePages(cache, conversationId, transform)
    },
    stop(): void {
      reading.stop()
      stopWatching()
    },
  }
}

/** Reactions and comments have events of their own, which a late copy of a message knows nothing of. */
function withLiveCounts(message: ChatMessage, kept: ChatMessage): ChatMessage {
  const { reactions, commentCount } = message.deletedAt ? message : kept
  return { ...message, reactions, commentCount }
}
