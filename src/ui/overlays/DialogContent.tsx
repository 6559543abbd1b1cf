/*
 * Draws a dialog's dimming and its centred panel through a portal, with an X in the corner. It
 * needs an `OverlayRoot` around it, whose context the panel and scrim read.
 */
import { mergeClassNames } from '../class-names.ts'
import { DialogOverlay } from './DialogOverlay.tsx'
import { DialogPortal } from './DialogPortal.tsx'
import { dialogPanelClass } from './dialog-classes.ts'
import { OverlayClose } from './OverlayClose.tsx'
import { OverlayPanel, type OverlayPanelProps } from './OverlayPanel.tsx'

type DialogContentProps = Omit<OverlayPanelProps, 'edge' | 'canDrag'>

/** The panel of a dialog, with what lies behind it. */
export function DialogContent({ className, children, ...rest }: DialogContentProps) {
  // The X is drawn last so that controls among the children come before it in the tab order.
  return (
    <DialogPortal>
      <DialogOverlay />
      <OverlayPanel
        data-slot="dialog-content"
        {...rest}
        className={mergeClassNames(dialogPanelClass, className)}
      >
        {children}
        <OverlayClose className="right-2 top-2" />
      </OverlayPanel>
    </DialogPortal>
  )
}
