import type { ReactNode } from 'react'

interface StatusBarProps {
  onClick: () => void
  /** What a tap does. */
  action: ReactNode
  children: ReactNode
}

/** One line across the page for something that goes on elsewhere in the app. */
export function StatusBar({ onClick, action, children }: StatusBarProps) {
  return (
    <button
      type="button"
      onClick={onClick}
      className="flex min-h-tap w-full flex-none items-center gap-2.5 bg-own px-gutter text-start text-small font-semibold text-on-dark -outline-offset-4 transition-colors duration-fast hover:bg-own-well"
    >
      <span
        aria-hidden="true"
        className="size-2 flex-none animate-pulse rounded-pill bg-own-delivered"
      />
      {/* With large letters, what goes on needs the whole line. */}
      <span className="flex min-w-0 flex-1 items-center gap-2.5 [@media(max-width:18rem)]:flex-wrap [@media(max-width:18rem)]:gap-y-0 [@media(max-width:18rem)]:pb-1">
        {children}
        <span className="ms-auto flex-none rounded-pill bg-own-well px-3 py-1 text-caption">
          {action}
        </span>
      </span>
    </button>
  )
}
