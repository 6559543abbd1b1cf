import {
  defaultRangeExtractor,
  type Range,
  useVirtualizer,
  type Virtualizer,
} from '@tanstack/react-virtual'
import {
  type RefObject,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useReducer,
  useRef,
  useState,
} from 'react'
import { flushSync } from 'react-dom'
import type { ChatMessage } from '#core/records/message.ts'
import { chatRowEstimate, END_THRESHOLD, OLDER_MESSAGES_HEIGHT } from './list-rules.ts'
import type { ListVirtualizer } from './use-end-of-list.ts'

const OVERSCAN = 15
/** What nobody sees yet would only delay the first sight of the newest messages. */
const FIRST_OVERSCAN = 2
/** So many are drawn above whoever moves up fast, however late older messages come. */
const FEWEST_ABOVE = 11

/** Decides which messages are drawn, and keeps them where the reader sees them. */
export function useMessageVirtualizer(
  messages: readonly ChatMessage[],
  hasMoreOlder: boolean,
  scroller: HTMLDivElement,
) {
  const getItemKey = useCallback(
    (index: number) => messages[index]?._id ?? `message-${index}`,
    [messages],
  )
  const estimateSize = (index: number) => {
    const message = messages[index]
    return message ? chatRowEstimate(message) : 100
  }
  const { withKept, keepDrawn } = useKeptRows(messages)
  const list = useRef<ListVirtualizer>(null)
  const formerFirst = useFormerFirst(messages)
  const bringsOlder = formerFirst !== undefined
  const rowsNear = useRowsNear(list, bringsOlder)
  const [, draw] = useReducer((count: number) => count + 1, 0)
  const virtualizer = useVirtualizer<HTMLDivElement, HTMLDivElement>({
    count: messages.length,
    getScrollElement: () => scroller,
    getItemKey,
    estimateSize,
    rangeExtractor: (range) => withKept(rowsNear(range)),
    overscan: useIsPainted() ? OVERSCAN : FIRST_OVERSCAN,
    // As a row, the words above the first message would move the list near them.
    paddingStart: hasMoreOlder ? OLDER_MESSAGES_HEIGHT : 0,
    anchorTo: 'end',
    scrollEndThreshold: END_THRESHOLD,
    // As the window is, so that the first rows need not wait for a measure of the list.
    initialRect: { width: innerWidth, height: innerHeight },
    initialOffset: () => messages.reduce((height, message) => height + chatRowEstimate(message), 0),
    directDomUpdates: true,
    // With transforms each row would be a layer of its own, to be put together in every frame.
    directDomUpdatesMode: 'position',
    // New rows lie far out of view, and may be drawn after the frame; only where a jump ends none
    // would be there.
    useFlushSync: false,
    onChange: (list, isUrgent) => {
      if (isUrgent && !isDrawn(list)) queueMicrotask(() => flushSync(draw))
    },
  })
  list.current = virtualizer
  useSteadyFirst(virtualizer, formerFirst)
  return { virtualizer, keepDrawn, bringsOlder }
}

/** Whether the reader finds rows where they are now. */
function isDrawn({
  range,
  options,
  elementsCache,
}: Virtualizer<HTMLDivElement, HTMLDivElement>): boolean {
  if (!range) return true
  return [range.startIndex, range.endIndex].every((index) =>
    elementsCache.has(options.getItemKey(index)),
  )
}

/** The id of the message that was the first one, when this drawing brings older ones. */
function useFormerFirst([first]: readonly ChatMessage[]): string | undefined {
  const lastFirst = useRef(first?._id)
  useLayoutEffect(() => {
    lastFirst.current = first?._id
  })
  return first?._id === lastFirst.current ? undefined : lastFirst.current
}

/**
 * The rows near the reader. When older messages arrive while the list moves, those above follow one by
 * one: for all of them at once it would stick.
 */
function useRowsNear(list: RefObject<ListVirtualizer | null>, bringsOlder: boolean) {
  const above = useRef(OVERSCAN)
  useLayoutEffect(() => {
    const start = list.current?.range?.startIndex ?? 0
    above.current = start - (list.current?.getVirtualItems()[0]?.index ?? start)
  })
  return (range: Range) => {
    const more = above.current + (bringsOlder ? -1 : 1)
    const most = list.current?.isScrolling ? Math.max(more, FEWEST_ABOVE) : OVERSCAN
    return defaultRangeExtractor(range).filter((index) => index >= range.startIndex - most)
  }
}

/** Adds the rows that are in use to those near the reader. */
function useKeptRows(messages: readonly ChatMessage[]) {
  const [uses, setUses] = useState<readonly { messageId: string }[]>([])
  const keepDrawn = useCallback((messageId: string) => {
    const use = { messageId }
    setUses((all) => [...all, use])
    return () => setUses((all) => all.filter((each) => each !== use))
  }, [])

  const kept = useMemo(
    () =>
      uses
        .map(({ messageId }) => messages.findIndex(({ _id }) => _id === messageId))
        .filter((index) => index >= 0),
    [uses, messages],
  )
  const withKept = (near: number[]) =>
    kept.length === 0 ? near : [...new Set([...near, ...kept])].sort((a, b) => a - b)
  return { withKept, keepDrawn }
}

/**
 * Keeps the first message's text, and all below it, in place when older ones come: above the text the
 * sender's name may go, or a day appear. What has come is drawn a moment later, when who scrolls on may
 * have it in view already: it takes its true height upwards, too.
 */
function useSteadyFirst(virtualizer: ListVirtualizer, formerFirst: string | undefined): void {
  const isGrowingUpwards = useRef(false)
  const lastFormerFirst = useRef(formerFirst)

  virtualizer.shouldAdjustScrollPositionOnItemSizeChange = (
    { index, key, start },
    _growth,
    list,
  ) => {
    if (isGrowingUpwards.current || start < (list.scrollOffset ?? 0)) return true
    const seen = list.elementsCache.get(lastFormerFirst.current ?? '')
    if (!seen || list.itemSizeCache.has(key)) return false
    const seenIndex = list.indexFromElement(seen)
    return index < seenIndex && seenIndex <= (list.range?.endIndex ?? 0)
  }

  // The row's observer would tell of the new height a frame too late.
  useLayoutEffect(() => {
    if (formerFirst === undefined) return
    lastFormerFirst.current = formerFirst
    const row = virtualizer.elementsCache.get(formerFirst)
    if (!row?.isConnected) return
    isGrowingUpwards.current = true
    virtualizer.resizeItem(virtualizer.indexFromElement(row), row.offsetHeight)
    isGrowingUpwards.current = false
  }, [formerFirst, virtualizer])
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
