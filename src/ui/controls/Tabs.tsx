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

export function TabsList({ className, ...rest }: ComponentProps<typeof Primitive.List>) {
  return (
    <Primitive.List
      data-slot="tabs-list"
      {...rest}
      className={mergeClassNames(
        'inline-flex min-h-9 w-fit rounded-pill border border-hairline bg-cream-warm p-[3px] shadow-card',
        className,
      )}
    />
  )
}

export function TabsTrigger({ className, ...rest }: ComponentProps<typeof Primitive.Trigger>) {
  return (
    <Primitive.Trigger
      data-slot="tabs-trigger"
      // The toolkit gives a pressed tab the focus by script, which browsers take for the keyboard's.
      onMouseDown={({ currentTarget: tab, button, ctrlKey }) => {
        tab.toggleAttribute('data-pressed', button === 0 && !ctrlKey)
      }}
      onBlur={({ currentTarget: tab }) => {
        // It has the focus still when only the window has lost it.
        if (tab !== document.activeElement) tab.removeAttribute('data-pressed')
      }}
      {...rest}
      className={mergeClassNames(
        'qu-hit inline-flex flex-1 items-center justify-center gap-1.5 whitespace-nowrap rounded-pill px-[18px] text-[length:min(var(--qu-type-small),max(14px,5.5vw))] font-medium leading-none text-text-secondary transition-colors duration-fast disabled:pointer-events-none disabled:opacity-45 data-[state=active]:bg-card data-[state=active]:font-semibold data-[state=active]:text-heading data-[state=active]:shadow-[0_1px_3px_var(--qu-input-border)]',
        className,
      )}
    />
  )
}

export function TabsContent({ className, ...rest }: ComponentProps<typeof Primitive.Content>) {
  return (
    <Primitive.Content
      data-slot="tabs-content"
      {...rest}
      className={mergeClassNames('flex-1 outline-none', className)}
    />
  )
}
