/*
 * Draws the explaining text of an alert dialog, which Radix ties to the panel as its accessible
 * description.
 */
import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function AlertDialogDescription({
  className,
  ...rest
}: ComponentProps<typeof Dialog.Description>) {
  return (
    <Dialog.Description
      data-slot="alert-dialog-description"
      {...rest}
      className={mergeClassNames('text-small text-text-muted', className)}
    />
  )
}
