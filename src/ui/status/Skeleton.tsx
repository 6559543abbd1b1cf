import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

const BLOCKS = {
  text: 'h-3.5 rounded-tail [&:last-child:not(:first-child)]:w-2/3',
  row: 'h-[3.75rem] rounded-field',
  card: 'h-[6.5rem] rounded-card',
}

interface SkeletonProps extends ComponentProps<'div'> {
  lines?: number
  variant?: keyof typeof BLOCKS
}

/** The shape of what is being loaded. An `aria-label` says it. */
export function Skeleton({ lines = 3, variant = 'text', className, ...rest }: SkeletonProps) {
  const count = Math.max(1, Math.floor(lines))
  return (
    <div
      role="status"
      aria-busy="true"
      {...rest}
      className={mergeClassNames('grid gap-3', className)}
    >
      {Array.from({ length: count }, (_, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the blocks are all alike.
        <div key={index} aria-hidden="true" className={`qu-skeleton ${BLOCKS[variant]}`} />
      ))}
    </div>
  )
}
