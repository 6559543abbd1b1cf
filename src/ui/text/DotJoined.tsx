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

export function DotSeparator() {
  return <span aria-hidden="true"> · </span>
}
