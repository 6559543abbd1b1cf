/*
 * Stacks the heading parts of a dialog, with side padding that keeps the text clear of the X in
 * the corner.
 */
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function DialogHeader({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="dialog-header"
      {...rest}
      className={mergeClassNames(
        'flex flex-col gap-1 px-9 text-center small:pl-0 small:text-start',
        className,
      )}
    />
  )
}
