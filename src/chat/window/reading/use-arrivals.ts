import { type RefObject, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { senderIdOf } from '../../message/bubble-facts.ts'
import { arrivalsSince, hasBegunAnew } from './list-rules.ts'

const APPEARING_MS = 300
const NONE: ReadonlySet<string> = new Set()

interface EndOfList {
  isAtEnd: RefObject<boolean>
  scrollToLatest(behavior: 'smooth' | 'auto'): void
}

/**
 * Shows the reader what arrives while they are at the end of the list, and counts it otherwise.
 * Returns the messages that are just appearing.
 */
export function useArrivals(
  messages: readonly ChatMessage[],
  ownUserId: string | null | undefined,
  { isAtEnd, scrollToLatest }: EndOfList,
): ReadonlySet<string> {
  const known = useRef(messages)
  const [appearing, setAppearing] = useState(NONE)

  // Before the paint: a message that is seen in its place must not appear a second time.
  useLayoutEffect(() => {
    const before = known.current
    known.current = messages
    if (hasBegunAnew(before, messages)) {
      requestAnimationFrame(() => scrollToLatest('auto'))
      return
    }
    const arrivals = arrivalsSince(before, messages)
    if (arrivals.length === 0) return
    const ofOthers = arrivals.filter((message) => senderIdOf(message) !== ownUserId)
    // One's own stood below the list while they were on their way.
    if (ofOthers.length > 0) setAppearing(new Set(ofOthers.map(({ _id }) => _id)))

    const isOwn = ofOthers.length < arrivals.length
    if (isOwn || isAtEnd.current) {
      requestAnimationFrame(() => scrollToLatest(isOwn ? 'auto' : 'smooth'))
    } else {
      useChatUiStore.getState().incrementNewMessages(ofOthers.length)
    }
  }, [messages, ownUserId, isAtEnd, scrollToLatest])

  useEffect(() => {
    if (appearing === NONE) return undefined
    const timer = setTimeout(() => setAppearing(NONE), APPEARING_MS)
    return () => clearTimeout(timer)
  }, [appearing])

  return appearing
}
