import { useVirtualizer } from '@tanstack/react-virtual'
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import type { ChatMessage } from '#core/records/message.ts'
import { chatRowEstimate, END_THRESHOLD, OLDER_MESSAGES_HEIGHT } from './list-rules.ts'
import type { ListVirtualizer } from './use-end-of-list.ts'

const SOON_MS = 500
const OVERSCAN = 15
/** What nobody sees yet would only delay the first sight of the newest messages. */
const FIRST_OVERSCAN = 2

/** Decides which messages are drawn, and keeps them where the reader sees them. */
export function useMessageVirtualizer(
  messages: readonly ChatMessage[],
  hasMoreOlder: boolean,
  scroller: HTMLDivElement,
): ListVirtualizer {
  const getItemKey = useCallback(
    (index: number) => messages[index]?._id ?? `message-${index}`,
    [messages],
  )
  const estimateSize = (index: number) => {
    const message = messages[index]
    return message ? chatRowEstimate(message) : 100
  }
  const isFormerFirst = useFormerFirst(messages)

  const virtualizer = useVirtualizer<HTMLDivElement, HTMLDivElement>({
    count: messages.length,
    getScrollElement: () => scroller,
    getItemKey,
    estimateSize,
    overscan: useIsPainted() ? OVERSCAN : FIRST_OVERSCAN,
    // As a row, the words above the first message would move the list near them.
    paddingStart: hasMoreOlder ? OLDER_MESSAGES_HEIGHT : 0,
    anchorTo: 'end',
    scrollEndThreshold: END_THRESHOLD,
    initialOffset: () => messages.reduce((height, message) => height + chatRowEstimate(message), 0),
    directDomUpdates: true,
    directDomUpdatesMode: 'position',
  })
  virtualizer.shouldAdjustScrollPositionOnItemSizeChange = ({ start, key }, _growth, list) =>
    start < (list.scrollOffset ?? 0) || isFormerFirst(key)
  return virtualizer
}

/**
 * When older messages come before it, the first one may lose its sender's name, or get a day. That
 * happens above its text, so the text and all below it have to stay.
 */
function useFormerFirst(messages: readonly ChatMessage[]) {
  const firstId = messages[0]?._id
  const lastFirstId = useRef(firstId)
  const formerFirstId = useRef<string | undefined>(undefined)

  useLayoutEffect(() => {
    if (firstId === lastFirstId.current) return undefined
    formerFirstId.current = lastFirstId.current
    lastFirstId.current = firstId
    // Its new height is measured at once; later it changes for other reasons.
    const timer = setTimeout(() => {
      formerFirstId.current = undefined
    }, SOON_MS)
    return () => clearTimeout(timer)
  }, [firstId])

  return (key: unknown) => key === formerFirstId.current
}

function useIsPainted(): boolean {
  const [isPainted, setPainted] = useState(false)
  useEffect(() => {
    // The frame in which it is asked for is still the first.
    let frame = requestAnimationFrame(() => {
      frame = requestAnimationFrame(() => setPainted(true))
    })
    return () => cancelAnimationFrame(frame)
  }, [])
  return isPainted
}
