import { useVirtualizer } from '@tanstack/react-virtual'
import { type ComponentProps, type ReactNode, useRef } from 'react'

const ROW_PX = 48

interface RowsProps<Row> extends Omit<ComponentProps<'section'>, 'children'> {
  rows: readonly Row[]
  keyOf(row: Row): string
  children(row: Row, index: number): ReactNode
}

/** A list of people that scrolls. A room may hold hundreds: only those in view are drawn. */
export function Rows<Row>({ rows, keyOf, children: draw, className, ...rest }: RowsProps<Row>) {
  const scroller = useRef<HTMLElement>(null)
  const list = useVirtualizer({
    count: rows.length,
    getScrollElement: () => scroller.current,
    estimateSize: () => ROW_PX,
    overscan: 3,
  })
  return (
    <section {...rest} ref={scroller} className={`min-h-0 overflow-y-auto ${className}`}>
      <div className="relative" style={{ height: list.getTotalSize() }}>
        {list.getVirtualItems().map(({ index, start }) => {
          const row = rows[index]
          return (
            row && (
              <div
                key={keyOf(row)}
                // Rows grow with the letters.
                ref={list.measureElement}
                data-index={index}
                className="absolute inset-x-0"
                style={{ top: start }}
              >
                {draw(row, index)}
              </div>
            )
          )
        })}
      </div>
    </section>
  )
}
