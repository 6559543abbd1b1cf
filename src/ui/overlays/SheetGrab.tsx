import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

/** The bar that says: this can be dragged down. It can be taken anywhere along the top edge. */
export function SheetGrab({ className, ...rest }: ComponentProps<'div'>) {
  return (
    <div
      data-slot="sheet-grab"
      aria-hidden="true"
      {...rest}
      className={mergeClassNames(
        'mx-auto mb-3 mt-2.5 h-1 w-10 flex-none touch-none rounded-pill bg-hairline before:absolute before:inset-x-0 before:top-0 before:h-tap',
        className,
      )}
    />
  )
}
