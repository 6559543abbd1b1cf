import { OverlayRoot, type OverlayRootProps } from './OverlayRoot.tsx'
import type { Edge } from './overlay-context.ts'

/** A panel at an edge of the screen that can be dragged closed. */
export function Drawer(props: OverlayRootProps & { direction?: Edge }) {
  return <OverlayRoot {...props} />
}
