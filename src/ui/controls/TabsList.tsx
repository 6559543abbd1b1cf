import { Tabs } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function TabsList({ className, ...rest }: ComponentProps<typeof Tabs.List>) {
  return (
    <Tabs.List
      data-slot="tabs-list"
      {...rest}
      className={mergeClassNames(
        'inline-flex h-9 w-fit rounded-pill border border-hairline bg-cream-warm p-[3px] shadow-card',
        className,
      )}
    />
  )
}
