import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

interface FieldHintProps extends ComponentProps<'p'> {
  /** Something is wrong with the field: screen readers say it at once. */
  error?: boolean
}

/** The line under a field, which names it in its `aria-describedby`. */
export function FieldHint({ error = false, className, ...rest }: FieldHintProps) {
  return (
    <p
      role={error ? 'alert' : undefined}
      {...rest}
      className={mergeClassNames(
        'text-small',
        error ? 'text-error-text' : 'text-text-muted',
        className,
      )}
    />
  )
}
