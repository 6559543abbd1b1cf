import { replaceEqualDeep } from '@tanstack/react-query'
import type { ChatMessage } from '#core/records/message.ts'
import {
  addMessages,
  completeUpTo,
  filterPageMessages,
  findMessage,
  highestSeq,
  type MessagePage,
  mapPageMessages,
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

/**
 * Puts a reading into the pages. What has changed in them since it began, `before`, is newer than
 * its answer; messages deleted since must not be in the reading. `mayBeNewer` tells which messages
 * the answer may lack though they exist.
 */
export function applyReading(
  pages: MessagePage[],
  before: readonly MessagePage[],
  reading: Reading,
  mayBeNewer: (message: ChatMessage) => boolean,
): MessagePage[] {
  if (pages.every(({ orderedIds }) => orderedIds.length === 0)) return [toMessagePage(reading)]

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
  const known = pages.map((page) =>
    mapPageMessages(
      filterPageMessages(page, (message) => !isGone(message)),
      renewed,
    ),
  )
  const added = reading.messages.filter(({ _id }) => !findMessage(pages, _id))
  return addStretch(known, added, reading, oldestSeq(pages) >= firstSeq(reading))
}

/** Adds what a reading has brought, unless it would hide that messages before it are missing. */
function addStretch(
  pages: MessagePage[],
  added: ChatMessage[],
  reading: Reading,
  goesFurthestBack: boolean,
): MessagePage[] {
  if (!goesFurthestBack && firstSeq(reading) > completeUpTo(pages) + 1) return pages
  const next = addMessages(pages, added)
  const whole = goesFurthestBack ? endingWith(next, reading) : next
  const isNewest = endSeq(reading) === Number.POSITIVE_INFINITY
  return isNewest ? raiseCompleteUpTo(whole, highestSeq(reading.messages)) : whole
}

/** Makes older messages go on where the reading ended. */
function endingWith(pages: MessagePage[], { nextSeq }: Reading): MessagePage[] {
  const last = pages[pages.length - 1]
  const hasMore = nextSeq !== undefined && nextSeq !== null
  return last ? [...pages.slice(0, -1), { ...last, hasMore, nextSeq }] : pages
}
