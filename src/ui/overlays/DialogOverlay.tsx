/*
 * Dims what lies behind a dialog by way of `OverlayScrim`.
 */
import { OverlayScrim, type OverlayScrimProps } from './OverlayScrim.tsx'

export function DialogOverlay(props: OverlayScrimProps) {
  return <OverlayScrim data-slot="dialog-overlay" {...props} />
}
