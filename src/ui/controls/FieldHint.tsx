import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

interface FieldHintProps extends ComponentProps<'p'> {
  /** The line says what is wrong with the field: screen readers read it at once. */
  error?: boolean
}

/** The line under a field. The field's `aria-describedby` has to name it. */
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
