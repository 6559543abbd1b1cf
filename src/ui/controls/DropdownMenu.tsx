import { DropdownMenu as Primitive } from 'radix-ui'
import { type ComponentProps, useContext, useState } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { OverlaySchemeContext } from '../overlays/overlay-context.ts'
import { useOverlayCloser } from '../overlays/use-overlay-closer.ts'

/** Holds the trigger and the `DropdownMenuContent`. A step back closes the open menu. */
export function DropdownMenu({
  open,
  defaultOpen = false,
  onOpenChange,
  ...rest
}: ComponentProps<typeof Primitive.Root>) {
  const [ownOpen, setOwnOpen] = useState(defaultOpen)
  const isOpen = open ?? ownOpen
  const change = (next: boolean) => {
    setOwnOpen(next)
    onOpenChange?.(next)
  }
  useOverlayCloser(isOpen, () => change(false))
  return <Primitive.Root {...rest} open={isOpen} onOpenChange={change} />
}

/** Takes `asChild` for a button with a look of its own. */
export function DropdownMenuTrigger(props: ComponentProps<typeof Primitive.Trigger>) {
  return <Primitive.Trigger data-slot="dropdown-menu-trigger" {...props} />
}

export function DropdownMenuContent({
  className,
  sideOffset = 4,
  collisionPadding = 8,
  ...rest
}: ComponentProps<typeof Primitive.Content>) {
  const scheme = useContext(OverlaySchemeContext)
  return (
    <Primitive.Portal>
      <Primitive.Content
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
    </Primitive.Portal>
  )
}

interface DropdownMenuItemProps extends ComponentProps<typeof Primitive.Item> {
  /** For an item without an icon: its text begins where those of the others do. */
  inset?: boolean
  variant?: 'default' | 'destructive'
}

export function DropdownMenuItem({
  inset,
  variant = 'default',
  className,
  ...rest
}: DropdownMenuItemProps) {
  return (
    <Primitive.Item
      data-slot="dropdown-menu-item"
      data-inset={inset}
      data-variant={variant}
      {...rest}
      className={mergeClassNames(
        'flex min-h-tap w-full cursor-default select-none items-center gap-2.5 rounded-sm px-2.5 text-start text-small leading-none outline-none data-[disabled]:pointer-events-none data-[highlighted]:bg-accent data-[disabled]:opacity-45 [&_svg]:size-[1.125rem] [&_svg]:flex-none [&_svg]:text-text-muted',
        inset && 'ps-[2.375rem]',
        variant === 'destructive' && 'text-error-text [&_svg]:text-error-text',
        className,
      )}
    />
  )
}
