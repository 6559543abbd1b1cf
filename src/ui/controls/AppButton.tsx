import { LoaderCircle } from 'lucide-react'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { SteadyButton } from './SteadyButton.tsx'
import { useSinglePress } from './use-single-press.ts'

const VARIANTS = {
  outline: 'border-input-border text-heading hover:bg-cream-warm',
  primary: 'bg-cta text-on-dark hover:bg-cta-hover',
  brand: 'bg-brand text-on-dark hover:bg-brand-hover',
  text: 'text-teal hover:bg-cream-warm',
  danger: 'bg-error text-on-dark hover:bg-error-hover',
  'danger-outline': 'border-error text-error-text hover:bg-error-tint',
}

const SIZES = {
  sm: 'qu-hit min-h-9 rounded-[0.75rem] px-3.5 text-small leading-tight',
  md: 'min-h-tap px-[1.125rem]',
  lg: 'min-h-[52px] px-6 font-bold',
}

export interface AppButtonProps extends ComponentProps<'button'> {
  variant?: keyof typeof VARIANTS
  size?: keyof typeof SIZES
  /** As wide as its place. */
  block?: boolean
  /** What the button has started still runs. A button that is given this, even false, ignores double taps. */
  busy?: boolean
}

/** The button of most screens. One "primary" a screen; "outline" is the way out. */
export function AppButton({
  variant = 'outline',
  size = 'md',
  block = false,
  busy,
  className,
  onClick,
  children,
  ...rest
}: AppButtonProps) {
  const counts = useSinglePress(busy !== undefined)
  return (
    <SteadyButton
      {...rest}
      busy={busy}
      aria-busy={busy || undefined}
      onClick={(event) => {
        if (counts(event)) onClick?.(event)
      }}
      className={mergeClassNames(
        'inline-flex max-w-full items-center justify-center gap-2 rounded-field border-[1.5px] border-transparent py-1 font-semibold leading-tight transition-colors duration-fast disabled:pointer-events-none disabled:opacity-45 [&>svg]:flex-none',
        VARIANTS[variant],
        SIZES[size],
        // A label takes a second line where its place is narrower, but not to make room for its neighbours.
        block ? 'w-full' : 'flex-none',
        className,
      )}
    >
      {busy && <LoaderCircle aria-hidden="true" className="animate-spin" size={20} />}
      {children}
    </SteadyButton>
  )
}
