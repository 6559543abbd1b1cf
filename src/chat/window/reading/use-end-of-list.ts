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

/** What takes the list over from its own scrolling. A finger does once it moves: a tap changes nothing. */
const TAKING_OVER = ['wheel', 'touchmove', 'mousedown', 'keydown'] as const

function distanceFromEnd({ scrollHeight, scrollTop, clientHeight }: HTMLElement): number {
  return scrollHeight - (scrollTop + clientHeight)
}

const placeOf = (scroller: HTMLElement) => ({
  top: scroller.scrollTop,
  fromEnd: distanceFromEnd(scroller),
})

/** Tells by how much an element has grown, until the returned function is called. */
function watchHeight(element: HTMLElement, onGrowth: (pixels: number) => void): () => void {
  let height = element.offsetHeight
  const observer = new ResizeObserver(() => {
    const growth = element.offsetHeight - height
    height += growth
    if (growth !== 0) onGrowth(growth)
  })
  observer.observe(element)
  return () => observer.disconnect()
}

/**
 * Opens the list at its end, and keeps the reader there until they scroll away. Only the virtualizer
 * ever moves the list: a second hand at the scroll position would make it jump.
 */
export function useEndOfList(virtualizer: ListVirtualizer, { scroller, tail }: ListFrame) {
  const [isSettled, setSettled] = useState(false)
  const isAtEnd = useRef(true)
  const place = useRef({ top: 0, fromEnd: 0 })
  const height = useRef(0)
  /** How far the browser has moved a list that grew near its end, of which `watchHeight` tells later. */
  const pushedUp = useRef(0)
  /** The list's own scrolling, while it lasts: the places that it passes are not where the reader is. */
  const journey = useRef<{ glide: ReturnType<typeof placeOf> | null } | null>(null)

  const noticePosition = useCallback(() => {
    if (journey.current) return
    place.current = placeOf(scroller)
    isAtEnd.current = place.current.fromEnd < END_THRESHOLD
    const { newMessagesCount, resetNewMessages } = useChatUiStore.getState()
    if (isAtEnd.current && newMessagesCount > 0) resetNewMessages()
  }, [scroller])

  const travel = useCallback(
    (isGlide: boolean, setOut: (onSettled: () => void) => void) => {
      const thisJourney = { glide: isGlide ? placeOf(scroller) : null }
      journey.current = thisJourney
      setOut(() => {
        if (journey.current !== thisJourney) return
        journey.current = null
        noticePosition()
      })
    },
    [scroller, noticePosition],
  )

  const goToEnd = useCallback(
    (behavior: 'smooth' | 'auto', onArrival?: () => void) => {
      isAtEnd.current = true
      const isGlide = behavior === 'smooth' && !reducedMotion.matches
      travel(isGlide, (onSettled) =>
        virtualizer.scrollToEnd({
          behavior: isGlide ? 'smooth' : 'auto',
          onSettled() {
            onArrival?.()
            onSettled()
          },
        }),
      )
    },
    [virtualizer, travel],
  )

  const goToMessage = useCallback(
    (index: number, onEnd: () => void) => {
      isAtEnd.current = false
      travel(false, (onSettled) =>
        virtualizer.scrollToIndex(index, {
          align: 'center',
          onSettled() {
            onEnd()
            onSettled()
          },
        }),
      )
    },
    [virtualizer, travel],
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

  const stopGlide = useCallback(() => {
    const isGliding = Boolean(journey.current?.glide)
    virtualizer.cancelScroll()
    // The browser would finish its own glide against the reader; told to be where it is, it stops.
    if (isGliding) scroller.scrollTo({ top: scroller.scrollTop, behavior: 'instant' })
  }, [scroller, virtualizer])

  useEffect(() => {
    const onScroll = () => {
      const before = journey.current?.glide
      if (journey.current && before) {
        const now = placeOf(scroller)
        journey.current.glide = now
        // The reader had set off just before the list did, and gives no further sign. A row above that
        // shrinks moves the list up as well, but no further from its end.
        if (now.top < before.top && now.fromEnd > before.fromEnd + 1) stopGlide()
      }
      const way = place.current.top - scroller.scrollTop
      const hasGrown = scroller.offsetHeight > height.current
      if (hasGrown && way > 0 && distanceFromEnd(scroller) <= 1) pushedUp.current = way
      else noticePosition()
    }
    scroller.addEventListener('scroll', onScroll, { passive: true })
    return () => scroller.removeEventListener('scroll', onScroll)
  }, [scroller, stopGlide, noticePosition])

  // Who scrolls while the list glides to its end wants to be elsewhere. The virtualizer would take
  // them there all the same, or let the list jump when older messages come.
  useEffect(() => {
    const stay = (input: Event) => {
      const isLeaving = input instanceof WheelEvent ? input.deltaY < 0 : input.type === 'touchmove'
      if (isLeaving) stopGlide()
      else virtualizer.cancelScroll()
    }
    for (const input of TAKING_OVER) scroller.addEventListener(input, stay, { passive: true })
    return () => {
      for (const input of TAKING_OVER) scroller.removeEventListener(input, stay)
    }
  }, [scroller, virtualizer, stopGlide])

  // A message waits below the list, or the assistant begins to think.
  useEffect(
    () =>
      watchHeight(tail, (growth) => {
        if (growth > 0 && isAtEnd.current) goToEnd('auto')
      }),
    [tail, goToEnd],
  )

  // The keyboard opens, the composer grows, a bar folds: what was at the lower edge stays there.
  useEffect(() => {
    height.current = scroller.offsetHeight
    return watchHeight(scroller, (growth) => {
      const pushed = pushedUp.current
      pushedUp.current = 0
      height.current += growth
      if (journey.current) return
      if (place.current.fromEnd <= 1) {
        goToEnd('auto')
        return
      }
      virtualizer.scrollBy(pushed - growth)
      // The browser tells of it a frame later. Until then the virtualizer would leave out of account
      // what it measures above the reader, who would be moved by as much.
      scroller.dispatchEvent(new Event('scroll'))
    })
  }, [scroller, virtualizer, goToEnd])

  return { isSettled, isAtEnd, scrollToLatest, goToMessage }
}
