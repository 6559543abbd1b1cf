import { OverlayRoot, type OverlayRootProps } from './OverlayRoot.tsx'

export function Dialog(props: OverlayRootProps) {
  return <OverlayRoot {...props} />
}
