/*
 * Draws the heading of a dialog, which Radix also uses as the accessible name of the panel.
 */
import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function DialogTitle({ className, ...rest }: ComponentProps<typeof Dialog.Title>) {
  return (
    <Dialog.Title
      data-slot="dialog-title"
      {...rest}
      className={mergeClassNames('text-lead font-bold text-heading', className)}
    />
  )
}
