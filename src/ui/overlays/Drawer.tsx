/*
 * Builds panels that lie against one edge of the screen and can be dragged closed. The edge is
 * chosen once, as `direction` on `Drawer`; `OverlayRoot` puts it in the context, and
 * `DrawerContent` reads it there to choose the classes, the slide and the drag. The parts
 * therefore work only inside a `Drawer`.
 */
import { Dialog as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { OverlayPanel, type OverlayPanelProps } from './OverlayPanel.tsx'
import { OverlayRoot, type OverlayRootProps } from './OverlayRoot.tsx'
import { OverlayScrim, type OverlayScrimProps } from './OverlayScrim.tsx'
import { type Edge, useOverlay } from './overlay-context.ts'
import { SheetGrab } from './Sheet.tsx'

/** A panel at an edge of the screen that can be dragged closed. */
export function Drawer(props: OverlayRootProps & { direction?: Edge }) {
  // Left out, `direction` becomes 'bottom' in `OverlayRoot`.
  return <OverlayRoot {...props} />
}

export function DrawerTrigger(props: ComponentProps<typeof Primitive.Trigger>) {
  return <Primitive.Trigger data-slot="drawer-trigger" {...props} />
}

/** Draws at the end of the page; for screens that put a panel of their own there. @public */
export function DrawerPortal(props: ComponentProps<typeof Primitive.Portal>) {
  return <Primitive.Portal {...props} />
}

/** The dimming behind a panel of one's own. @public */
export function DrawerOverlay({ className, ...rest }: OverlayScrimProps) {
  return (
    <OverlayScrim
      data-slot="drawer-overlay"
      {...rest}
      className={mergeClassNames('backdrop-blur-md', className)}
    />
  )
}

/**
 * The smaller of the two limits wins, so that some of the page stays in view. At a height of 800px
 * and a rem of 16px that is 640px, not 704px; at 400px it is 304px, not 320px.
 */
const ACROSS =
  'inset-x-0 max-h-[min(calc(var(--qu-viewport-h)*0.8),calc(var(--qu-viewport-h)-6rem))]'
/**
 * Runs the full height, so it needs the safe-area padding at both ends.
 */
const ASIDE = 'inset-y-0 w-3/4 pb-safe-bottom pt-safe-top small:max-w-[24rem]'

/**
 * Left and right are sides of the screen here and do not turn with the reading direction. Only the
 * corners away from the edge are rounded.
 */
const EDGES: Record<Edge, string> = {
  left: `${ASIDE} left-0`,
  right: `${ASIDE} right-0`,
  top: `${ACROSS} top-0 rounded-b-sheet pt-safe-top`,
  bottom: `${ACROSS} bottom-0 rounded-t-sheet pb-safe-bottom shadow-sheet`,
}

/**
 * Both are left out because the spread comes after them in `DrawerContent` and would replace what
 * it sets.
 */
type DrawerContentProps = Omit<OverlayPanelProps, 'edge' | 'canDrag'>

/** The panel of a drawer, with what lies behind it. */
export function DrawerContent({ className, children, ...rest }: DrawerContentProps) {
  const { direction } = useOverlay()
  // Every direction can be dragged, but only a drawer at the bottom shows the grab bar.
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

export function DrawerTitle({ className, ...rest }: ComponentProps<typeof Primitive.Title>) {
  return (
    <Primitive.Title
      data-slot="drawer-title"
      {...rest}
      className={mergeClassNames('font-semibold text-text', className)}
    />
  )
}

export function DrawerDescription({
  className,
  ...rest
}: ComponentProps<typeof Primitive.Description>) {
  return (
    <Primitive.Description
      data-slot="drawer-description"
      {...rest}
      className={mergeClassNames('text-small text-text-muted', className)}
    />
  )
}
