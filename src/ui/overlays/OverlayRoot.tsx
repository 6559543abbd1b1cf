import { Dialog } from 'radix-ui'
import { type ReactNode, useRef, useState } from 'react'
import { type Edge, OverlayContext } from './overlay-context.ts'

export interface OverlayRootProps {
  /** Left out, the overlay keeps its own state and a trigger opens it. */
  open?: boolean
  defaultOpen?: boolean
  onOpenChange?: (open: boolean) => void
  children?: ReactNode
}

/** What every sheet, dialog and drawer has in common: whether it is open, and who decides. */
export function OverlayRoot({
  open,
  defaultOpen = false,
  onOpenChange,
  direction = 'bottom',
  children,
}: OverlayRootProps & { direction?: Edge }) {
  const [ownOpen, setOwnOpen] = useState(defaultOpen)
  const panel = useRef<HTMLDivElement>(null)
  const isOpen = open ?? ownOpen
  const change = (next: boolean) => {
    setOwnOpen(next)
    onOpenChange?.(next)
  }
  return (
    <Dialog.Root open={isOpen} onOpenChange={change}>
      <OverlayContext value={{ isOpen, direction, panel, requestClose: () => change(false) }}>
        {children}
      </OverlayContext>
    </Dialog.Root>
  )
}
