/*
 * Draws the explaining text of a dialog, which Radix ties to the panel as its accessible
 * description.
 */
import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function DialogDescription({
  className,
  ...rest
}: ComponentProps<typeof Dialog.Description>) {
  return (
    <Dialog.Description
      data-slot="dialog-description"
      {...rest}
      className={mergeClassNames('text-small text-text-muted', className)}
    />
  )
}
