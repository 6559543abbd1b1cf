import { DropdownMenu } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

interface DropdownMenuItemProps extends ComponentProps<typeof DropdownMenu.Item> {
  /** Begins where the texts of items with an icon begin. */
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
    <DropdownMenu.Item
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
