import { Dialog as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { useTextDirection } from '#core/language/use-text-direction.ts'
import { mergeClassNames } from '../class-names.ts'
import { OverlayClose } from './OverlayClose.tsx'
import { OverlayPanel, type OverlayPanelProps } from './OverlayPanel.tsx'
import { OverlayRoot, type OverlayRootProps } from './OverlayRoot.tsx'
import { OverlayScrim, type OverlayScrimProps } from './OverlayScrim.tsx'
import type { Edge } from './overlay-context.ts'

/** A modal panel that slides in from an edge. */
export function Sheet(props: OverlayRootProps) {
  return <OverlayRoot {...props} />
}

/** Draws at the end of the page; for screens that put a panel of their own there. @public */
export function SheetPortal(props: ComponentProps<typeof Primitive.Portal>) {
  return <Primitive.Portal {...props} />
}

/** The dimming behind a panel of one's own. @public */
export function SheetOverlay(props: OverlayScrimProps) {
  return <OverlayScrim data-slot="sheet-overlay" {...props} />
}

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
  closeButton?: Pick<ComponentProps<'button'>, 'disabled' | 'onClick'>
}

/** The panel of a sheet, with what lies behind it. */
export function SheetContent({
  side = 'end',
  hideClose = false,
  closeButton,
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
        className={mergeClassNames(
          'overflow-y-auto overflow-x-hidden overscroll-contain',
          EDGES[edge],
          className,
        )}
      >
        {children}
        {!hideClose && (
          <OverlayClose
            {...closeButton}
            className={`end-2.5 ${edge === 'bottom' ? 'top-[1.375rem]' : 'top-[calc(var(--qu-safe-top)+0.375rem)]'}`}
          />
        )}
      </OverlayPanel>
    </SheetPortal>
  )
}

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

export function SheetTitle({ className, ...rest }: ComponentProps<typeof Primitive.Title>) {
  return (
    <Primitive.Title
      data-slot="sheet-title"
      {...rest}
      className={mergeClassNames('text-lead font-bold text-heading', className)}
    />
  )
}

export function SheetDescription({
  className,
  ...rest
}: ComponentProps<typeof Primitive.Description>) {
  return (
    <Primitive.Description
      data-slot="sheet-description"
      {...rest}
      className={mergeClassNames('text-small text-text-muted', className)}
    />
  )
}

/** The shared layout of bottom sheets: a column whose body scrolls between its title and buttons. */
export const bottomSheetClass =
  'mx-auto flex max-h-[min(var(--qu-sheet-h),calc(var(--qu-viewport-h)-var(--qu-keyboard)-var(--qu-safe-top)-0.5rem))] w-full max-w-[36rem] flex-col'

export const sheetTitleClass = 'flex-none pb-4 pt-1.5 text-lead font-bold text-heading'

/** A list that scrolls by itself in a bottom sheet; as wide as the sheet, so that it cuts no focus ring. */
export const sheetScrollerClass = '-mx-5 min-h-0 flex-1 overflow-y-auto overscroll-contain px-5'

/** The part of a bottom sheet that scrolls. With little height, title and buttons scroll with it. */
export const sheetBodyClass = `${sheetScrollerClass} low:flex-[1_0_auto] low:overflow-visible`
