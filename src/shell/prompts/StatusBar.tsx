import type { ReactNode } from 'react'

interface StatusBarProps {
  onClick: () => void
  /** What a tap does. */
  action: ReactNode
  children: ReactNode
}

/** One line across the page for something that goes on elsewhere in the app; two where the letters are large. */
export function StatusBar({ onClick, action, children }: StatusBarProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex min-h-tap w-full flex-none flex-wrap items-center gap-x-2.5 bg-own px-gutter text-start text-small font-semibold text-on-dark -outline-offset-4 transition-colors duration-fast hover:bg-own-well print:hidden"
    >
      <span
        aria-hidden="true"
        className="size-2 flex-none animate-pulse rounded-pill bg-own-delivered"
      />
      <span className="flex min-w-0 flex-[1_1_8rem] items-center gap-2.5">{children}</span>
      <span className="ms-auto flex-none rounded-pill bg-own-well px-3 py-1 text-caption">
        {action}
      </span>
    </button>
  )
}
