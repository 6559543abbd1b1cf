/*
 * Draws the heading of a drawer, which Radix also uses as the accessible name of the panel.
 */
import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function DrawerTitle({ className, ...rest }: ComponentProps<typeof Dialog.Title>) {
  return (
    <Dialog.Title
      data-slot="drawer-title"
      {...rest}
      className={mergeClassNames('font-semibold text-text', className)}
    />
  )
}
