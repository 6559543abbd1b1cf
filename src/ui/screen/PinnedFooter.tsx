import { type ComponentProps, useLayoutEffect } from 'react'
import { useShellStore } from '#core/shell-state/shell-store.ts'
import { mergeClassNames } from '../class-names.ts'
import { useKeyboard } from '../overlays/keyboard.ts'

/** Holds a screen's buttons below its scrolling content, above the keyboard. */
export function PinnedFooter({ className, style, children, ...rest }: ComponentProps<'footer'>) {
  const keyboard = useKeyboard()
  const addPinnedFooter = useShellStore((store) => store.addPinnedFooter)
  useLayoutEffect(addPinnedFooter, [addPinnedFooter])
  return (
    <footer
      data-slot="pinned-footer"
      data-keyboard={keyboard.open ? 'open' : undefined}
      {...rest}
      style={{ marginBottom: keyboard.overlap || undefined, ...style }}
      className={mergeClassNames(
        'flex-none border-t border-hairline bg-page px-gutter pt-3',
        keyboard.open ? 'pb-3' : 'pb-[calc(var(--qu-safe-bottom)+0.75rem)]',
        className,
      )}
    >
      <div className="mx-auto w-full max-w-[38rem]">{children}</div>
    </footer>
  )
}
