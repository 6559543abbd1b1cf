import { type ReactNode, startTransition, useEffect, useRef, useState } from 'react'

/** More than a screen holds. */
const DRAWN_FIRST = 40
const DRAWN_NEXT = 80

/** How far below the screen rows are drawn already. */
const AHEAD_PX = 1200

interface RowsInSightProps<Row> {
  rows: readonly Row[]
  /** About how high a row is: it keeps the room of those that are not drawn yet. */
  rowPx: number
  children: (row: Row, index: number) => ReactNode
}

/** The rows of a list without limit: thousands that are drawn at once would stall the page for seconds. */
export function RowsInSight<Row>({ rows, rowPx, children }: RowsInSightProps<Row>) {
  const [drawn, setDrawn] = useState(DRAWN_FIRST)
  const undrawn = rows.length - drawn
  return (
    <>
      {rows.slice(0, drawn).map(children)}
      {undrawn > 0 && (
        <RoomForMore
          key={drawn}
          height={undrawn * rowPx}
          onNear={() => startTransition(() => setDrawn(drawn + DRAWN_NEXT))}
        />
      )}
    </>
  )
}

function RoomForMore({ height, onNear }: { height: number; onNear: () => void }) {
  const room = useRef<HTMLDivElement>(null)
  const near = useRef(onNear)
  useEffect(() => {
    const element = room.current
    if (!element) return undefined
    // A margin counts only around the element that scrolls.
    const root = element.closest('main')?.parentElement
    const observer = new IntersectionObserver(
      // A busy page hears of several changes at once.
      (changes) => changes.some(({ isIntersecting }) => isIntersecting) && near.current(),
      { root, rootMargin: `${AHEAD_PX}px 0px` },
    )
    observer.observe(element)
    return () => observer.disconnect()
  }, [])
  return <div ref={room} aria-hidden="true" style={{ height }} />
}
