/*
 * Draws the button that asks the surrounding overlay root to open.
 */
import { Dialog } from 'radix-ui'
import type { ComponentProps } from 'react'

export function DrawerTrigger(props: ComponentProps<typeof Dialog.Trigger>) {
  return <Dialog.Trigger data-slot="drawer-trigger" {...props} />
}
