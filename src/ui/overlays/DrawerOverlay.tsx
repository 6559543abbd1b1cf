/*
 * Dims and blurs what lies behind a drawer; the blur is what it adds to `OverlayScrim`.
 */
import { mergeClassNames } from '../class-names.ts'
import { OverlayScrim, type OverlayScrimProps } from './OverlayScrim.tsx'

export function DrawerOverlay({ className, ...rest }: OverlayScrimProps) {
  return (
    <OverlayScrim
      data-slot="drawer-overlay"
      {...rest}
      className={mergeClassNames('backdrop-blur-md', className)}
    />
  )
}
