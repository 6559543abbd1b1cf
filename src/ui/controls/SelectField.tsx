import { ChevronDown } from 'lucide-react'
import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { fieldInputClass } from './field-classes.ts'

/** The platform's own choice from a list, in the look of a form's fields. */
export function SelectField({ className, ...rest }: ComponentProps<'select'>) {
  return (
    <span className={mergeClassNames('relative block min-w-0', className)}>
      <select
        {...rest}
        className={`${fieldInputClass(rest['aria-invalid'] === true)} appearance-none truncate pe-8`}
      />
      <ChevronDown
        aria-hidden="true"
        size={18}
        className="pointer-events-none absolute end-3 top-1/2 -translate-y-1/2 text-text-muted"
      />
    </span>
  )
}
