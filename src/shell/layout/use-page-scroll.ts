import { useLayoutEffect, useRef } from 'react'
import { useLocation } from 'react-router'

/**
 * For the element that holds the page. A browser does this for its window only: a new page begins
 * at its top, and a step back leads to where the reader was.
 */
export function usePageScroll() {
  const { key, pathname } = useLocation()
  const outlet = useRef<HTMLDivElement>(null)
  const tops = useRef(new Map<string, number>())

  // biome-ignore lint/correctness/useExhaustiveDependencies: a sheet that opens with a new query leaves the page where it is.
  useLayoutEffect(() => {
    if (outlet.current) outlet.current.scrollTop = tops.current.get(key) ?? 0
  }, [pathname])

  const onScroll = () => {
    if (outlet.current) tops.current.set(key, outlet.current.scrollTop)
  }
  return { ref: outlet, onScroll }
}
