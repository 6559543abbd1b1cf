import type { ReactNode } from 'react'

interface BarTitleProps {
  title: ReactNode
  subtitle?: ReactNode
  /** For the first page of a tab. */
  isLarge?: boolean
}

export function BarTitle({ title, subtitle, isLarge = false }: BarTitleProps) {
  return (
    <div className="min-w-0 flex-1 px-1 first:ps-2">
      <h1
        className={`truncate font-bold leading-tight text-heading ${isLarge ? 'text-title' : 'text-lead'}`}
      >
        {title}
      </h1>
      {subtitle && (
        <p className="truncate text-caption leading-tight text-text-muted">{subtitle}</p>
      )}
    </div>
  )
}
