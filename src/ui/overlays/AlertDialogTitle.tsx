/*
 * Draws the heading of an alert dialog, which Radix also uses as the accessible name of the panel.
 */
import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function AlertDialogTitle({ className, ...rest }: ComponentProps<typeof Dialog.Title>) {
  return (
    <Dialog.Title
      data-slot="alert-dialog-title"
      {...rest}
      className={mergeClassNames('text-lead font-bold text-heading', className)}
    />
  )
}
