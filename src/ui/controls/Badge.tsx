/*
 * Draws a small pill around a short text, coloured by its tone, with an optional icon in front.
 * The caller's classes are merged last and win over the tone, which wins over the base.
 */
import type { ComponentProps, ReactNode } from 'react'
import { mergeClassNames } from '../class-names.ts'

/**
 * "muted" relies on that order: its "font-medium" replaces the base's "font-bold". Its outline is
 * an inset shadow, which takes up no room.
 */
const TONES = {
  neutral: 'bg-cream-warm text-text-secondary',
  sage: 'bg-sage-tint text-sage-text',
  warning: 'bg-warning-tint text-warning-text',
  info: 'bg-info-tint text-info-text',
  honey: 'bg-honey-tint text-honey-deep',
  success: 'bg-success-tint text-success-text',
  error: 'bg-error-tint text-error-text',
  dark: 'bg-brand text-on-dark',
  muted: 'font-medium text-text-muted shadow-[inset_0_0_0_1px_var(--qu-hairline)]',
}

interface BadgeProps extends ComponentProps<'span'> {
  tone?: keyof typeof TONES
  /**
   * Hidden from screen readers, so the children have to say what it means.
   */
  icon?: ReactNode
}

/** A state or a number beside what it belongs to. */
export function Badge({ tone = 'neutral', icon, className, children, ...rest }: BadgeProps) {
  return (
    <span
      {...rest}
      className={mergeClassNames(
        'inline-flex min-h-6 min-w-6 max-w-full flex-none items-center justify-center gap-1 rounded-pill px-[9px] text-micro font-bold leading-tight',
        TONES[tone],
        className,
      )}
    >
      {icon && (
        <span aria-hidden="true" className="flex-none [&_svg]:size-3.5 [&_svg]:stroke-[2.2]">
          {icon}
        </span>
      )}
      {children}
    </span>
  )
}
