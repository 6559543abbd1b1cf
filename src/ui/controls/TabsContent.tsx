import { Tabs } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function TabsContent({ className, ...rest }: ComponentProps<typeof Tabs.Content>) {
  return (
    <Tabs.Content
      data-slot="tabs-content"
      {...rest}
      className={mergeClassNames('flex-1 outline-none', className)}
    />
  )
}
