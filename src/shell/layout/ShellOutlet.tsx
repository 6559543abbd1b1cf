import type { ComponentProps } from 'react'

/** Holds the page. It scrolls where a page does not do so by itself. */
export function ShellOutlet(props: ComponentProps<'div'>) {
  // Pages without a layout are as high as the screen; here there is only this much.
  return <div {...props} className="min-h-0 flex-1 overflow-y-auto [&>main]:min-h-full" />
}
