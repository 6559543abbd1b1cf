import { OverlayRoot, type OverlayRootProps } from './OverlayRoot.tsx'

export function AlertDialog(props: OverlayRootProps) {
  return <OverlayRoot {...props} />
}
