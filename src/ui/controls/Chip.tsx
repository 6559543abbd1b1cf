import type { HTMLAttributes, ReactNode } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { moveAmongRadios } from './radio-keys.ts'
import { SteadyButton } from './SteadyButton.tsx'

const TONES = {
  neutral: 'border-hairline bg-card text-text-secondary',
  sage: 'border-sage-border bg-sage-tint text-sage-text',
  warning: 'border-warning-border bg-warning-tint text-warning-text',
  info: 'border-info-border bg-info-tint text-info-text',
  /** For what is not there yet. */
  dashed: 'border-dashed border-input-border bg-card text-text-muted',
}

interface ChipProps extends HTMLAttributes<HTMLElement> {
  tone?: keyof typeof TONES
  icon?: ReactNode
  /** Chosen: drawn in sage, whatever the tone. */
  pressed?: boolean
  disabled?: boolean
}

/** A short label; with `onClick` a choice that can be pressed and released. */
export function Chip({
  tone = 'neutral',
  icon,
  pressed = false,
  disabled,
  onClick,
  className,
  children,
  ...rest
}: ChipProps) {
  const look = mergeClassNames(
    'inline-flex min-h-8 max-w-full flex-none items-center gap-1.5 rounded-pill border px-3 text-small font-medium leading-tight',
    TONES[tone],
    onClick && tone === 'neutral' && 'border-input-border',
    pressed && 'border-solid border-sage-text bg-sage-tint font-semibold text-sage-text',
    className,
  )
  const content = (
    <>
      {icon && (
        <span aria-hidden="true" className="-ms-0.5 flex-none [&_svg]:size-4">
          {icon}
        </span>
      )}
      {children}
    </>
  )
  if (!onClick) {
    return (
      <span {...rest} className={look}>
        {content}
      </span>
    )
  }
  // In a group of radios the chip is checked, not pressed; one that opens a sheet is neither.
  const state =
    rest.role === 'radio'
      ? // Keys only move the focus: where a choice is saved at once, each step would be a write.
        { 'aria-checked': pressed, onKeyDown: moveAmongRadios }
      : { 'aria-pressed': pressed }
  return (
    <SteadyButton
      {...(!rest['aria-haspopup'] && state)}
      {...rest}
      disabled={disabled}
      onClick={onClick}
      className={mergeClassNames(
        'qu-hit transition-colors duration-fast disabled:pointer-events-none disabled:opacity-45',
        look,
      )}
    >
      {content}
    </SteadyButton>
  )
}
