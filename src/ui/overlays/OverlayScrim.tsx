import { Dialog } from 'radix-ui'
import { type ComponentProps, useRef } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { useOverlay } from './overlay-context.ts'
import { useScrimReplacement } from './replacement.ts'

export type OverlayScrimProps = Omit<ComponentProps<typeof Dialog.Overlay>, 'ref'>

/** The dimming behind a sheet, dialog or drawer. */
export function OverlayScrim({ className, style, ...rest }: OverlayScrimProps) {
  const { isOpen } = useOverlay()
  const scrim = useRef<HTMLDivElement>(null)
  useScrimReplacement(scrim, isOpen)
  return (
    <Dialog.Overlay
      {...rest}
      ref={scrim}
      // What lies behind can be used at once, though the dimming still fades.
      style={{ pointerEvents: isOpen ? 'auto' : 'none', ...style }}
      className={mergeClassNames('qu-scrim fixed inset-0 z-overlay bg-scrim', className)}
    />
  )
}
