/*
 * Dims what lies behind an alert dialog by way of `OverlayScrim`.
 */
import { OverlayScrim, type OverlayScrimProps } from './OverlayScrim.tsx'

export function AlertDialogOverlay(props: OverlayScrimProps) {
  return <OverlayScrim data-slot="alert-dialog-overlay" {...props} />
}
