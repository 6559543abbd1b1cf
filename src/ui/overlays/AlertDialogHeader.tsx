/*
 * Stacks the heading parts of an alert dialog, centred, or aligned to the start under `small:`.
 */
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function AlertDialogHeader({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="alert-dialog-header"
      {...rest}
      className={mergeClassNames('flex flex-col gap-2 text-center small:text-start', className)}
    />
  )
}
