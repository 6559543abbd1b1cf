import { Fragment, type ReactNode } from 'react'
import { splitDialled } from './dialled-numbers.ts'

interface DialledProps {
  text: string
  /** Draws each piece of the text, which begins at this place in it. */
  draw?: (piece: string, start: number) => ReactNode
}

/** What somebody wrote, with its phone and card numbers in the order in which they are dialled. */
export function Dialled({ text, draw = String }: DialledProps) {
  let end = 0
  return splitDialled(text).map((piece, index) => {
    const drawn = draw(piece, end)
    end += piece.length
    // biome-ignore-start lint/suspicious/noArrayIndexKey: pieces of a text have no other name.
    if (index % 2 === 0) return <Fragment key={index}>{drawn}</Fragment>
    return (
      // In a line from right to left, its groups would change places. A mark for that would be copied. As a
      // block it is cut off whole, where otherwise its end would stand without its beginning; one that is
      // longer than the line must not look like a shorter number.
      <bdi
        key={index}
        dir="ltr"
        className="inline-block max-w-full overflow-x-clip text-ellipsis [unicode-bidi:isolate-override]"
      >
        {drawn}
      </bdi>
    )
    // biome-ignore-end lint/suspicious/noArrayIndexKey: as above.
  })
}
