import { Tabs as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

/** A few views of one thing, side by side: holds the `TabsList` and each `TabsContent`. */
export function Tabs({ className, ...rest }: ComponentProps<typeof Primitive.Root>) {
  return (
    <Primitive.Root
      data-slot="tabs"
      {...rest}
      className={mergeClassNames('flex flex-col gap-2', className)}
    />
  )
}
