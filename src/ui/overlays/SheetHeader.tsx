import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function SheetHeader({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="sheet-header"
      {...rest}
      className={mergeClassNames('flex flex-col gap-1', className)}
    />
  )
}
