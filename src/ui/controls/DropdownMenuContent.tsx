import { DropdownMenu } from 'radix-ui'
import { type ComponentProps, useContext } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { OverlaySchemeContext } from '../overlays/overlay-context.ts'

export function DropdownMenuContent({
  className,
  sideOffset = 4,
  collisionPadding = 8,
  ...rest
}: ComponentProps<typeof DropdownMenu.Content>) {
  const scheme = useContext(OverlaySchemeContext)
  return (
    <DropdownMenu.Portal>
      <DropdownMenu.Content
        data-slot="dropdown-menu-content"
        sideOffset={sideOffset}
        collisionPadding={collisionPadding}
        {...rest}
        className={mergeClassNames(
          'z-overlay max-h-[var(--radix-dropdown-menu-content-available-height)] min-w-32 overflow-y-auto rounded-field border border-hairline bg-card p-1.5 text-text shadow-float',
          scheme,
          className,
        )}
      />
    </DropdownMenu.Portal>
  )
}
