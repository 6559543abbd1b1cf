import { DropdownMenu } from 'radix-ui'
import type { ComponentProps } from 'react'

/** Takes `asChild` for a button with a look of its own. */
export function DropdownMenuTrigger(props: ComponentProps<typeof DropdownMenu.Trigger>) {
  return <DropdownMenu.Trigger data-slot="dropdown-menu-trigger" {...props} />
}
