import { type UIEvent, useState } from 'react'
import { useLocation } from 'react-router'

const SCROLLED_PX = 2

/** Whether the page below a bar has been scrolled. Every other address begins at its top. */
export function useScrolledState() {
  const { pathname, search } = useLocation()
  const place = pathname + search
  const [recorded, record] = useState({ place, scrolled: false })
  const scrolled = recorded.scrolled && recorded.place === place

  /** For the element that holds the page, so that it hears of every list inside. */
  const onScrollCapture = (event: UIEvent) => {
    const now = (event.target as Element).scrollTop > SCROLLED_PX
    if (now !== scrolled) record({ place, scrolled: now })
  }
  return { scrolled, onScrollCapture }
}
