import type { ReactNode } from 'react'
import { useArrivalFocus } from '#ui/screen/use-arrival-focus.ts'
import { liveTheme } from '../../rules/live-theme.ts'

interface StageTopProps {
  /** A button. */
  wayOut: ReactNode
  title: string
  subtitle: ReactNode
  /** At the end. */
  children: ReactNode
}

export function StageTop({ wayOut, title, subtitle, children }: StageTopProps) {
  return (
    <header className="flex flex-none items-center px-2 pb-3 pt-[calc(var(--qu-safe-top)+0.75rem)]">
      {wayOut}
      <div className="min-w-0 flex-1 px-1">
        <h1
          ref={useArrivalFocus()}
          tabIndex={-1}
          className="qu-cut text-lead font-bold outline-none"
        >
          <bdi>{title}</bdi>
        </h1>
        {subtitle && (
          <p
            className={`flex min-h-5 flex-wrap items-center gap-x-1.5 text-caption ${liveTheme.sub}`}
          >
            {subtitle}
          </p>
        )}
      </div>
      {children}
    </header>
  )
}
