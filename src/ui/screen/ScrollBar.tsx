import { ScrollArea } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

export function ScrollBar({
  orientation = 'vertical',
  className,
  ...rest
}: ComponentProps<typeof ScrollArea.Scrollbar>) {
  return (
    <ScrollArea.Scrollbar
      data-slot="scroll-area-scrollbar"
      orientation={orientation}
      {...rest}
      className={mergeClassNames(
        'flex touch-none select-none p-px',
        orientation === 'vertical' ? 'h-full w-2' : 'h-2 flex-col',
        className,
      )}
    >
      <ScrollArea.Thumb
        data-slot="scroll-area-thumb"
        className="relative flex-1 rounded-pill bg-hairline"
      />
    </ScrollArea.Scrollbar>
  )
}
