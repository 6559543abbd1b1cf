import { Fragment, type ReactNode } from 'react'

/** What there is of some short facts, on one line: "Nika · 3 medications". */
export function DotJoined({ parts }: { parts: ReactNode[] }) {
  return parts
    .filter((part) => part !== undefined && part !== null && part !== '' && part !== false)
    .map((part, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no other identity than their order.
      <Fragment key={index}>
        {index > 0 && <DotSeparator />}
        {part}
      </Fragment>
    ))
}

/** A `DotJoined` that may take several lines on a phone: no line begins or ends with a dot. */
export function DotJoinedLines({ parts }: { parts: string[] }) {
  // Each fact brings the dot before it along. The first of a line has its own outside the edge.
  return (
    <span className="block overflow-hidden">
      <span className="-ms-3 flex flex-wrap">
        {parts.map((part, index) => (
          <span key={part} className="flex">
            <span aria-hidden="true" className="w-3 flex-none whitespace-pre text-center">
              {index > 0 && ' · '}
            </span>
            <span>{part}</span>
            <span className="sr-only"> </span>
          </span>
        ))}
      </span>
    </span>
  )
}

/** Only the dot is hidden: without the blanks, whoever listens would hear two facts as one word. */
export function DotSeparator() {
  return (
    <>
      {' '}
      <span aria-hidden="true">·</span>{' '}
    </>
  )
}
