import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function SheetTitle({ className, ...rest }: ComponentProps<typeof Dialog.Title>) {
  return (
    <Dialog.Title
      data-slot="sheet-title"
      {...rest}
      className={mergeClassNames('text-lead font-bold text-heading', className)}
    />
  )
}
