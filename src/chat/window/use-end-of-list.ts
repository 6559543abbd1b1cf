import type { ReactVirtualizer } from '@tanstack/react-virtual'
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { useChatUiStore } from '#core/conversation/chat-ui-store.ts'
import { END_THRESHOLD } from './list-rules.ts'

export type ListVirtualizer = ReactVirtualizer<HTMLDivElement, HTMLDivElement>

export interface ListFrame {
  scroller: HTMLDivElement
  /** What stands below the messages, in the same scroller. */
  tail: HTMLDivElement
}

const reducedMotion = matchMedia('(prefers-reduced-motion: reduce)')

function distanceFromEnd({ scrollHeight, scrollTop, clientHeight }: HTMLElement): number {
  return scrollHeight - (scrollTop + clientHeight)
}

/**
 * Opens the list at its end, and keeps the reader there until they scroll away. Only the virtualizer
 * ever moves the list: a second hand at the scroll position would make it jump.
 */
export function useEndOfList(virtualizer: ListVirtualizer, { scroller, tail }: ListFrame) {
  const [isSettled, setSettled] = useState(false)
  const isAtEnd = useRef(true)
  /** On its way to the end, the list passes places that are not the end. */
  const journey = useRef<object | null>(null)

  const noticePosition = useCallback(() => {
    if (journey.current) return
    isAtEnd.current = distanceFromEnd(scroller) < END_THRESHOLD
    const { newMessagesCount, resetNewMessages } = useChatUiStore.getState()
    if (isAtEnd.current && newMessagesCount > 0) resetNewMessages()
  }, [scroller])

  const goToEnd = useCallback(
    (behavior: 'smooth' | 'auto', onArrival?: () => void) => {
      const thisJourney = {}
      journey.current = thisJourney
      isAtEnd.current = true
      virtualizer.scrollToEnd({
        behavior: reducedMotion.matches ? 'auto' : behavior,
        onSettled() {
          onArrival?.()
          if (journey.current !== thisJourney) return
          journey.current = null
          noticePosition()
        },
      })
    },
    [virtualizer, noticePosition],
  )

  const scrollToLatest = useCallback(
    (behavior: 'smooth' | 'auto' = 'smooth') => {
      goToEnd(behavior)
      const { resetNewMessages, setMobileActionsMessageId } = useChatUiStore.getState()
      resetNewMessages()
      setMobileActionsMessageId(null)
    },
    [goToEnd],
  )

  useLayoutEffect(() => goToEnd('auto', () => setSettled(true)), [goToEnd])

  useEffect(() => {
    scroller.addEventListener('scroll', noticePosition, { passive: true })
    return () => scroller.removeEventListener('scroll', noticePosition)
  }, [scroller, noticePosition])

  // The keyboard opens, the composer grows, a message waits below the list.
  useEffect(() => {
    const observer = new ResizeObserver(() => {
      if (isAtEnd.current) goToEnd('auto')
    })
    observer.observe(scroller)
    observer.observe(tail)
    return () => observer.disconnect()
  }, [scroller, tail, goToEnd])

  return { isSettled, isAtEnd, scrollToLatest }
}
