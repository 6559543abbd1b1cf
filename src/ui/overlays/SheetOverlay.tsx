import { OverlayScrim, type OverlayScrimProps } from './OverlayScrim.tsx'

export function SheetOverlay(props: OverlayScrimProps) {
  return <OverlayScrim data-slot="sheet-overlay" {...props} />
}
