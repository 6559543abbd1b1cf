import { OverlayRoot, type OverlayRootProps } from './OverlayRoot.tsx'

/** A modal panel that slides in from an edge. */
export function Sheet(props: OverlayRootProps) {
  return <OverlayRoot {...props} />
}
