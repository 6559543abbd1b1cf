import { useLayoutEffect, useRef } from 'react'
import { useLocation } from 'react-router'

/** Whoever moves the page themselves is not moved any more. */
const OWN_MOVES = ['pointerdown', 'wheel', 'keydown'] as const

/**
 * Scrolls the element that holds the page, as a browser does with its window only: a new page begins at its
 * top, and a step back leads to where the reader was, once there is enough of the page for that.
 */
export function usePageScroll() {
  const { key, pathname } = useLocation()
  const outlet = useRef<HTMLDivElement>(null)
  const tops = useRef(new Map<string, number>())
  const top = useRef(0)
  const isOnItsWay = useRef(false)

  // biome-ignore lint/correctness/useExhaustiveDependencies: a sheet that opens with a new query leaves the page where it is.
  useLayoutEffect(() => {
    const box = outlet.current
    if (!box) return undefined
    const wanted = tops.current.get(key) ?? 0
    // Scrolling to the top once more would have the new page laid out before it is complete.
    if (wanted === 0 && top.current === 0) return undefined
    const growth = new MutationObserver(go)
    function stop(): void {
      isOnItsWay.current = false
      growth.disconnect()
      for (const move of OWN_MOVES) removeEventListener(move, stop, true)
    }
    function go(): void {
      if (!box) return
      box.scrollTop = wanted
      // Places may be fractions of a pixel.
      if (box.scrollTop > wanted - 1) stop()
    }
    isOnItsWay.current = true
    growth.observe(box, { childList: true, subtree: true })
    for (const move of OWN_MOVES) addEventListener(move, stop, true)
    go()
    return stop
  }, [pathname])

  const onScroll = () => {
    if (!outlet.current) return
    top.current = outlet.current.scrollTop
    if (!isOnItsWay.current) tops.current.set(key, top.current)
  }
  return { ref: outlet, onScroll }
}
