/*
 * Lays out the foot of an alert dialog: stacked with the last child on top, or in a row under
 * `small:`.
 */
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function AlertDialogFooter({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="alert-dialog-footer"
      {...rest}
      className={mergeClassNames(
        'flex flex-col-reverse gap-2 small:flex-row small:justify-end',
        className,
      )}
    />
  )
}
