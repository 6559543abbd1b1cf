import { Tabs } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function TabsTrigger({ className, ...rest }: ComponentProps<typeof Tabs.Trigger>) {
  return (
    <Tabs.Trigger
      data-slot="tabs-trigger"
      {...rest}
      className={mergeClassNames(
        'qu-hit inline-flex flex-1 items-center justify-center gap-1.5 whitespace-nowrap rounded-pill px-[1.125rem] text-small font-medium leading-none text-text-secondary transition-colors duration-fast disabled:pointer-events-none disabled:opacity-45 data-[state=active]:bg-card data-[state=active]:font-semibold data-[state=active]:text-heading data-[state=active]:shadow-[0_1px_3px_var(--qu-input-border)]',
        className,
      )}
    />
  )
}
