import type { ReactNode } from 'react'

interface BarTitleProps {
  title: ReactNode
  subtitle?: ReactNode
  /** For the first page of a tab. Its subtitle hangs below the line, and needs a bar with room for it. */
  isLarge?: boolean
}

export function BarTitle({ title, subtitle, isLarge = false }: BarTitleProps) {
  // The bar is as high as two lines of the smaller size.
  const lines = isLarge || subtitle ? 'qu-cut' : 'line-clamp-2 [overflow-wrap:anywhere]'
  return (
    <div className="min-w-0 flex-1 px-1 first:ps-2">
      <h1
        className={`font-bold leading-tight text-heading ${lines} ${isLarge ? 'text-title' : 'text-lead'}`}
      >
        {title}
      </h1>
      {subtitle && (
        <p
          className={`text-caption leading-tight text-text-muted ${isLarge ? '-mb-5 h-5 truncate' : 'line-clamp-4 [overflow-wrap:anywhere]'}`}
        >
          {subtitle}
        </p>
      )}
    </div>
  )
}
