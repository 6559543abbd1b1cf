/*
 * Draws an alert dialog's panel over its dimming, through a portal. It adds no X and cancels
 * presses outside, so the children have to bring the buttons that answer the question.
 */
import { mergeClassNames } from '../class-names.ts'
import { AlertDialogOverlay } from './AlertDialogOverlay.tsx'
import { AlertDialogPortal } from './AlertDialogPortal.tsx'
import { dialogPanelClass } from './dialog-classes.ts'
import { OverlayPanel, type OverlayPanelProps } from './OverlayPanel.tsx'

type AlertDialogContentProps = Omit<OverlayPanelProps, 'edge' | 'canDrag' | 'onInteractOutside'>

/** A question that a press beside it does not answer. */
export function AlertDialogContent({ className, ...rest }: AlertDialogContentProps) {
  // `role` comes before the spread and can be replaced; `onInteractOutside` comes after it and
  // cannot.
  return (
    <AlertDialogPortal>
      <AlertDialogOverlay />
      <OverlayPanel
        data-slot="alert-dialog-content"
        role="alertdialog"
        {...rest}
        onInteractOutside={(event) => event.preventDefault()}
        className={mergeClassNames(dialogPanelClass, className)}
      />
    </AlertDialogPortal>
  )
}
