import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'

/** Draws at the end of the page. */
export function SheetPortal(props: ComponentProps<typeof Dialog.Portal>) {
  return <Dialog.Portal {...props} />
}
