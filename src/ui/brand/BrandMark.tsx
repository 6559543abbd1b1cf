import type { ComponentProps, ReactNode } from 'react'

export interface BrandMarkProps extends ComponentProps<'svg'> {
  tileColor?: string
  markColor?: string
}

/** What the tile and the round mark have in common: as high as one em, and said by no screen reader. */
export function BrandMark({
  tileColor = 'var(--qu-brand)',
  markColor = 'var(--qu-cream)',
  className = '',
  ground,
  children,
  ...rest
}: BrandMarkProps & { ground: ReactNode }) {
  return (
    <svg
      viewBox="0 0 1000 1000"
      aria-hidden="true"
      {...rest}
      className={`block size-[1em] flex-none ${className}`}
    >
      <g style={{ fill: tileColor }}>{ground}</g>
      <g style={{ color: markColor }}>{children}</g>
    </svg>
  )
}
