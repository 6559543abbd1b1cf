import { useTextDirection } from '#core/language/use-text-direction.ts'
import { mergeClassNames } from '../class-names.ts'
import { OverlayClose } from './OverlayClose.tsx'
import { OverlayPanel, type OverlayPanelProps } from './OverlayPanel.tsx'
import type { Edge } from './overlay-context.ts'
import { SheetOverlay } from './SheetOverlay.tsx'
import { SheetPortal } from './SheetPortal.tsx'

const ACROSS = 'inset-x-0 px-5'
const ASIDE =
  'inset-y-0 w-3/4 px-5 pb-[calc(var(--qu-safe-bottom)+1rem)] pt-[calc(var(--qu-safe-top)+1rem)] small:max-w-[24rem]'

const EDGES: Record<Edge, string> = {
  left: `${ASIDE} left-0`,
  right: `${ASIDE} right-0`,
  top: `${ACROSS} top-0 rounded-b-sheet pb-4 pt-[calc(var(--qu-safe-top)+1rem)]`,
  bottom: `${ACROSS} bottom-[var(--qu-keyboard)] max-h-[calc(var(--qu-viewport-h)-var(--qu-keyboard)-var(--qu-safe-top)-0.5rem)] rounded-t-sheet pb-[calc(var(--qu-safe-bottom)+1rem)] shadow-sheet`,
}

const START = { ltr: 'left', rtl: 'right' } as const
const END = { ltr: 'right', rtl: 'left' } as const

interface SheetContentProps extends Omit<OverlayPanelProps, 'edge' | 'canDrag'> {
  /** "start" and "end" follow the reading direction. */
  side?: Edge | 'start' | 'end'
  hideClose?: boolean
}

/** The panel of a sheet, with what lies behind it. */
export function SheetContent({
  side = 'end',
  hideClose = false,
  className,
  children,
  ...rest
}: SheetContentProps) {
  const direction = useTextDirection()
  const edge = side === 'start' ? START[direction] : side === 'end' ? END[direction] : side
  return (
    <SheetPortal>
      <SheetOverlay />
      <OverlayPanel
        data-slot="sheet-content"
        edge={edge}
        canDrag={edge === 'bottom'}
        {...rest}
        className={mergeClassNames('overflow-y-auto overscroll-contain', EDGES[edge], className)}
      >
        {children}
        {!hideClose && (
          <OverlayClose
            className={`end-2.5 ${edge === 'bottom' ? 'top-[1.375rem]' : 'top-[calc(var(--qu-safe-top)+0.375rem)]'}`}
          />
        )}
      </OverlayPanel>
    </SheetPortal>
  )
}
