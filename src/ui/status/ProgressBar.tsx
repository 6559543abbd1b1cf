import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

interface ProgressBarProps extends ComponentProps<'div'> {
  value: number
  total: number
}

/** How much of a whole is done; an `aria-label` says of what. */
export function ProgressBar({ value, total, className, ...rest }: ProgressBarProps) {
  const whole = Math.max(0, total)
  const done = Math.min(Math.max(0, value), whole)
  return (
    <div
      role="progressbar"
      {...rest}
      aria-valuenow={done}
      aria-valuemin={0}
      aria-valuemax={whole}
      className={mergeClassNames('h-2 overflow-hidden rounded-pill bg-cream-warm', className)}
    >
      <div
        className="h-full rounded-pill bg-teal transition-[width] duration-slow"
        style={{ width: `${whole === 0 ? 0 : (done / whole) * 100}%` }}
      />
    </div>
  )
}
