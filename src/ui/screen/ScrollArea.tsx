import { ScrollArea as Primitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

/** Scrolls with a slim bar that looks the same everywhere. */
export function ScrollArea({
  className,
  children,
  ...rest
}: ComponentProps<typeof Primitive.Root>) {
  return (
    <Primitive.Root
      data-slot="scroll-area"
      {...rest}
      className={mergeClassNames('relative overflow-hidden', className)}
    >
      <Primitive.Viewport
        data-slot="scroll-area-viewport"
        // Else no key could scroll what holds no control.
        tabIndex={0}
        // The toolkit lays the content out as a table, in which no line would be cut short.
        className="size-full rounded-[inherit] -outline-offset-2 [&>div]:!block"
      >
        {children}
      </Primitive.Viewport>
      <ScrollBar />
      <Primitive.Corner />
    </Primitive.Root>
  )
}

/** For areas that scroll sideways, or bring a viewport of their own. @public */
export function ScrollBar({
  orientation = 'vertical',
  className,
  ...rest
}: ComponentProps<typeof Primitive.Scrollbar>) {
  return (
    <Primitive.Scrollbar
      data-slot="scroll-area-scrollbar"
      orientation={orientation}
      {...rest}
      className={mergeClassNames(
        'flex touch-none select-none p-px',
        orientation === 'vertical' ? 'h-full w-2' : 'h-2 flex-col',
        className,
      )}
    >
      <Primitive.Thumb
        data-slot="scroll-area-thumb"
        className="relative flex-1 rounded-pill bg-hairline"
      />
    </Primitive.Scrollbar>
  )
}
