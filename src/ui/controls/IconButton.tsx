import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { SteadyButton } from './SteadyButton.tsx'

interface IconButtonProps extends ComponentProps<'button'> {
  /** What the icon says; also a tip for who points at it. */
  'aria-label': string
}

/** An icon to press, as large as a fingertip. */
export function IconButton({ className, ...rest }: IconButtonProps) {
  return (
    <SteadyButton
      title={rest['aria-label']}
      {...rest}
      className={mergeClassNames(
        'grid size-tap flex-none place-items-center rounded-field text-heading transition-colors duration-fast hover:bg-cream-warm disabled:pointer-events-none disabled:opacity-45',
        className,
      )}
    />
  )
}
