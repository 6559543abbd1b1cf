import { useEffect, useRef } from 'react'
import { onAnnounce } from './announce.ts'

/** Reads announcements aloud without being seen. */
export function Announcer() {
  const region = useRef<HTMLDivElement>(null)

  useEffect(
    () =>
      onAnnounce((text) => {
        // A region speaks only when its text changes: emptied first, it says the same thing again.
        // Written by hand, since React could join both steps into none.
        const say = (words: string) => region.current?.replaceChildren(words)
        say('')
        requestAnimationFrame(() => say(text))
      }),
    [],
  )

  return (
    <div
      ref={region}
      role="status"
      aria-atomic="true"
      className="sr-only"
      data-testid="announcer"
    />
  )
}
