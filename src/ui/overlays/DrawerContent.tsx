/*
 * Draws a drawer's dimming and panel through a portal. The edge is no prop: it comes from the
 * overlay context, so the root around it decides where the panel lies, how it slides and which way
 * it is dragged.
 */
import { mergeClassNames } from '../class-names.ts'
import { DrawerOverlay } from './DrawerOverlay.tsx'
import { DrawerPortal } from './DrawerPortal.tsx'
import { OverlayPanel, type OverlayPanelProps } from './OverlayPanel.tsx'
import { type Edge, useOverlay } from './overlay-context.ts'
import { SheetGrab } from './SheetGrab.tsx'

/**
 * The 6rem limit takes over on low screens: with a rem of 16px, below a height of 480px.
 */
const ACROSS =
  'inset-x-0 max-h-[min(calc(var(--qu-viewport-h)*0.8),calc(var(--qu-viewport-h)-6rem))]'
const ASIDE = 'inset-y-0 w-3/4 pb-safe-bottom pt-safe-top small:max-w-[24rem]'

const EDGES: Record<Edge, string> = {
  left: `${ASIDE} left-0`,
  right: `${ASIDE} right-0`,
  top: `${ACROSS} top-0 rounded-b-sheet pt-safe-top`,
  bottom: `${ACROSS} bottom-0 rounded-t-sheet pb-safe-bottom shadow-sheet`,
}

/**
 * The component sets both itself, ahead of the spread.
 */
type DrawerContentProps = Omit<OverlayPanelProps, 'edge' | 'canDrag'>

/** The panel of a drawer, with what lies behind it. */
export function DrawerContent({ className, children, ...rest }: DrawerContentProps) {
  const { direction } = useOverlay()
  // The grab bar is drawn for the bottom edge alone, though a drag works at each.
  return (
    <DrawerPortal>
      <DrawerOverlay />
      <OverlayPanel
        data-slot="drawer-content"
        edge={direction}
        canDrag
        {...rest}
        className={mergeClassNames('flex flex-col overflow-y-auto', EDGES[direction], className)}
      >
        {direction === 'bottom' && <SheetGrab />}
        {children}
      </OverlayPanel>
    </DrawerPortal>
  )
}
