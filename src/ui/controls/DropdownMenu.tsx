import { DropdownMenu as Primitive } from 'radix-ui'
import { type ComponentProps, useState } from 'react'
import { useOverlayCloser } from '../overlays/use-overlay-closer.ts'

/** Holds the trigger and the `DropdownMenuContent`. A step back closes the open menu. */
export function DropdownMenu({
  open,
  defaultOpen = false,
  onOpenChange,
  ...rest
}: ComponentProps<typeof Primitive.Root>) {
  const [ownOpen, setOwnOpen] = useState(defaultOpen)
  const isOpen = open ?? ownOpen
  const change = (next: boolean) => {
    setOwnOpen(next)
    onOpenChange?.(next)
  }
  useOverlayCloser(isOpen, () => change(false))
  return <Primitive.Root {...rest} open={isOpen} onOpenChange={change} />
}
