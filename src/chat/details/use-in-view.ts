import { useEffect, useState } from 'react'

/** What scrolls the element. Only from there can the browser tell that it comes near. */
function scrollerOf(element: Element): Element | null {
  let parent = element.parentElement
  while (parent && !/auto|scroll/.test(getComputedStyle(parent).overflowY)) {
    parent = parent.parentElement
  }
  return parent
}

interface ViewOptions {
  /** How far outside the view still counts, as "300px". */
  rootMargin?: string
  /** The share of the element that has to be inside. */
  threshold?: number
}

/** Whether an element can be seen, or soon will be. The first result is the element's `ref`. */
export function useInView({ rootMargin = '0px', threshold = 0 }: ViewOptions = {}) {
  const [element, setElement] = useState<Element | null>(null)
  const [isInView, setInView] = useState(false)
  useEffect(() => {
    if (!element) return undefined
    const observer = new IntersectionObserver(
      (entries) => setInView(entries[entries.length - 1]?.isIntersecting === true),
      { root: scrollerOf(element), rootMargin, threshold },
    )
    observer.observe(element)
    return () => observer.disconnect()
  }, [element, rootMargin, threshold])
  return [setElement, isInView] as const
}
