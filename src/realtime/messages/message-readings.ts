import { replaceEqualDeep } from '@tanstack/react-query'
import type { ChatMessage } from '#core/records/message.ts'
import {
  addMessages,
  completeUpTo,
  filterPageMessages,
  findMessage,
  highestSeq,
  loadedFrom,
  type MessagePage,
  mapPageMessages,
  mergeMessagePages,
  oldestSeq,
  raiseCompleteUpTo,
} from './message-pages.ts'
import { toOrderedMap } from './ordered-messages.ts'

/** What the service answered: all messages of a stretch of the conversation. */
export interface Reading {
  messages: ChatMessage[]
  /** Where older messages end; nothing when the stretch starts with the conversation. */
  nextSeq?: number | null
  /** The stretch ends before this sequence; without one it holds the newest message. */
  beforeSeq?: number | null
}

/** So many missing messages are still read, in one request: whoever reads further up keeps their place. */
const WIDEST_GAP = 100

export function toMessagePage({ messages, nextSeq }: Reading): MessagePage {
  return {
    ...toOrderedMap(messages),
    hasMore: nextSeq !== undefined && nextSeq !== null,
    nextSeq,
    completeUpTo: highestSeq(messages),
  }
}

const firstSeq = ({ nextSeq }: Reading) => nextSeq ?? Number.NEGATIVE_INFINITY
const endSeq = ({ beforeSeq }: Reading) => beforeSeq ?? Number.POSITIVE_INFINITY
const isNewest = (reading: Reading) => endSeq(reading) === Number.POSITIVE_INFINITY

/** Whether the reading is a newest page with more missing before it than anybody should wait for. */
export function isFarAhead(pages: readonly MessagePage[], reading: Reading): boolean {
  return isNewest(reading) && firstSeq(reading) - completeUpTo(pages) - 1 > WIDEST_GAP
}

/** Lets the list begin where the reading does; what was before it is loaded like any older page. */
function beginningWith(pages: MessagePage[], reading: Reading): MessagePage[] {
  const first = firstSeq(reading)
  const messages = mergeMessagePages(pages).filter(({ serverSeq = first }) => serverSeq >= first)
  return [{ ...toMessagePage({ ...reading, messages }), completeUpTo: first - 1 }]
}

interface ReadingRules {
  /** Whether the answer may lack this message though it exists. */
  mayBeNewer(message: ChatMessage): boolean
  /** Whether the list may begin anew with a page far ahead, which is left out otherwise. */
  mayBeginAnew: boolean
}

/**
 * Puts a reading into the pages. What has changed in them since it began, `before`, is newer than
 * its answer; messages deleted since must not be in the reading.
 */
export function applyReading(
  held: MessagePage[],
  before: readonly MessagePage[],
  reading: Reading,
  { mayBeNewer, mayBeginAnew }: ReadingRules,
): MessagePage[] {
  const pages = mayBeginAnew && isFarAhead(held, reading) ? beginningWith(held, reading) : held
  if (pages.every(({ orderedIds }) => orderedIds.length === 0)) return [toMessagePage(reading)]
  const known = renewHeld(pages, before, reading, mayBeNewer)
  const added = reading.messages.filter(({ _id }) => !findMessage(pages, _id))
  return addStretch(known, added, reading, oldestSeq(pages) >= firstSeq(reading))
}

/** Like `applyReading`, but adds nothing. */
export function renewHeld(
  pages: MessagePage[],
  before: readonly MessagePage[],
  reading: Reading,
  mayBeNewer: (message: ChatMessage) => boolean,
): MessagePage[] {
  const read = new Map(reading.messages.map((message) => [message._id, message]))
  const isCovered = ({ serverSeq = Number.NaN }: ChatMessage) =>
    serverSeq >= firstSeq(reading) && serverSeq < endSeq(reading)
  const isAsBefore = (message: ChatMessage) => findMessage(before, message._id) === message
  const isGone = (message: ChatMessage) =>
    isCovered(message) && !read.has(message._id) && isAsBefore(message) && !mayBeNewer(message)
  const renewed = (message: ChatMessage) => {
    const fresh = read.get(message._id)
    return fresh && isAsBefore(message) ? replaceEqualDeep(message, fresh) : message
  }
  return pages.map((page) =>
    mapPageMessages(
      filterPageMessages(page, (message) => !isGone(message)),
      renewed,
    ),
  )
}

/** Adds what a reading has brought, unless it would hide that messages beside it are missing. */
function addStretch(
  pages: MessagePage[],
  added: ChatMessage[],
  reading: Reading,
  goesFurthestBack: boolean,
): MessagePage[] {
  if (!goesFurthestBack && firstSeq(reading) > completeUpTo(pages) + 1) return pages
  // The list has begun anew while the answer was on its way.
  const end = reading.beforeSeq ?? highestSeq(reading.messages) + 1
  if (end < loadedFrom(pages)) return pages
  const next = addMessages(pages, added)
  const whole = goesFurthestBack ? endingWith(next, reading) : next
  return isNewest(reading) ? raiseCompleteUpTo(whole, highestSeq(reading.messages)) : whole
}

/** Makes older messages go on where the reading ended. */
function endingWith(pages: MessagePage[], { nextSeq }: Reading): MessagePage[] {
  const last = pages[pages.length - 1]
  const hasMore = nextSeq !== undefined && nextSeq !== null
  return last ? [...pages.slice(0, -1), { ...last, hasMore, nextSeq }] : pages
}
