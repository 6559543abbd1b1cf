import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

const TONES = {
  plain: 'border-hairline bg-card',
  sage: 'border-sage-border bg-sage-tint',
  info: 'border-info-border bg-info-tint',
  honey: 'border-honey-border bg-honey-wash',
  warning: 'border-warning-border bg-warning-tint',
}

interface CardProps extends ComponentProps<'div'> {
  tone?: keyof typeof TONES
  /** Off for a list, whose rows reach the edge. */
  padded?: boolean
}

export function Card({ tone = 'plain', padded = true, className, ...rest }: CardProps) {
  return (
    <div
      {...rest}
      className={mergeClassNames(
        'rounded-card border',
        TONES[tone],
        padded ? 'px-4 py-3.5' : 'overflow-hidden',
        className,
      )}
    />
  )
}
