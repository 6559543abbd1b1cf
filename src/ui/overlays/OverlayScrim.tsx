import { Dialog } from 'radix-ui'
import { type ComponentProps, useCallback, useRef } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { useOverlay } from './overlay-context.ts'
import { useScrimReplacement } from './replacement.ts'

export type OverlayScrimProps = Omit<ComponentProps<typeof Dialog.Overlay>, 'ref'>

/** The dimming behind a sheet, dialog or drawer. */
export function OverlayScrim({ className, style, ...rest }: OverlayScrimProps) {
  const { isOpen, panel } = useOverlay()
  const scrim = useRef<HTMLDivElement>(null)
  useScrimReplacement(scrim, isOpen)
  const place = useCallback(
    (element: HTMLDivElement | null) => {
      scrim.current = element
      // A scrim that is opened again while its panel still leaves would come to lie above the panel.
      if (element && element.parentNode === panel.current?.parentNode)
        panel.current?.before(element)
    },
    [panel],
  )
  return (
    <Dialog.Overlay
      {...rest}
      ref={place}
      // What lies behind can be used at once, though the dimming still fades.
      style={{ pointerEvents: isOpen ? 'auto' : 'none', ...style }}
      className={mergeClassNames('qu-scrim fixed inset-0 z-overlay bg-scrim', className)}
    />
  )
}
