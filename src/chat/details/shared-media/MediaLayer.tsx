import { X } from 'lucide-react'
import type { MouseEvent, ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { IconButton } from '#ui/controls/IconButton.tsx'
import { useFocusTrap } from '#ui/overlays/focus-trap.ts'

interface MediaLayerProps {
  label: string
  closeLabel: string
  onClose: () => void
  /** Buttons beside the one that closes. */
  actions?: ReactNode
  caption?: ReactNode
  children?: ReactNode
}

/** Shows one thing alone, over everything. A press beside it closes. */
export function MediaLayer(props: MediaLayerProps) {
  const { label, closeLabel, onClose, actions, caption, children } = props
  const layer = useFocusTrap({ onEscape: onClose })
  const closeBeside = (event: MouseEvent) => {
    if (event.target === event.currentTarget) onClose()
  }
  return createPortal(
    // biome-ignore lint/a11y/useKeyWithClickEvents: Escape closes it too.
    <div
      ref={layer}
      role="dialog"
      aria-modal="true"
      aria-label={label}
      data-state="open"
      onClick={closeBeside}
      className="qu-live fixed inset-x-0 top-0 z-overlay flex h-screen flex-col pb-safe-bottom pt-safe-top"
    >
      <div className="flex flex-none items-center justify-end px-2 py-1">
        {actions}
        <IconButton aria-label={closeLabel} data-initial-focus="" onClick={onClose}>
          <X aria-hidden="true" size={22} />
        </IconButton>
      </div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: as above. */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: as above. */}
      <div
        onClick={closeBeside}
        className="grid min-h-0 flex-1 grid-cols-1 grid-rows-1 place-items-center p-2"
      >
        {children}
      </div>
      {caption && <p className="flex-none px-4 py-3 text-center text-small">{caption}</p>}
    </div>,
    document.body,
  )
}
