import { Slot } from 'radix-ui'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { SteadyButton } from './SteadyButton.tsx'

const VARIANTS = {
  default: 'bg-primary text-on-dark hover:bg-brand-hover',
  primary:
    'bg-cta text-on-dark transition-[background-color,transform] hover:bg-cta-hover active:scale-[0.97]',
  destructive: 'bg-error text-on-dark hover:bg-error-hover',
  outline: 'border-input-border bg-card text-text hover:bg-cream-warm',
  secondary: 'bg-cream-warm text-heading hover:bg-hairline',
  ghost: 'text-text hover:bg-cream-warm',
  link: 'text-teal underline underline-offset-[0.3em]',
}

const SIZES = {
  default: 'min-h-9 px-4',
  sm: 'min-h-8 px-3',
  lg: 'min-h-10 px-6',
  icon: 'size-9',
}

export interface ButtonProps extends ComponentProps<'button'> {
  variant?: keyof typeof VARIANTS
  size?: keyof typeof SIZES
  /** Gives the look to the one child, a link for example, in place of a button. */
  asChild?: boolean
}

/** The small button of chat, calls, rooms and settings. Forms and sheets take `AppButton`. */
export function Button({
  variant = 'default',
  size = 'default',
  asChild = false,
  className,
  ...rest
}: ButtonProps) {
  const look = mergeClassNames(
    'qu-hit inline-flex max-w-full flex-none items-center justify-center gap-1.5 rounded-sm border border-transparent text-small font-semibold leading-tight transition-colors duration-fast disabled:pointer-events-none disabled:opacity-45 aria-[invalid=true]:border-error aria-[invalid=true]:ring-2 aria-[invalid=true]:ring-error-border [&_svg:not([class*=size-])]:size-4 [&_svg]:pointer-events-none',
    VARIANTS[variant],
    SIZES[size],
    className,
  )
  return asChild ? (
    <Slot.Root data-slot="button" {...rest} className={look} />
  ) : (
    <SteadyButton data-slot="button" {...rest} className={look} />
  )
}
