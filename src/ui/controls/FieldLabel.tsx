import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'

/** Names the field `htmlFor`; without one it is plain text, for a group of fields. */
export function FieldLabel({ htmlFor, className, children, ...rest }: ComponentProps<'label'>) {
  const look = mergeClassNames('text-small font-bold leading-tight text-text-muted', className)
  if (!htmlFor) {
    return (
      <span {...(rest as ComponentProps<'span'>)} className={look}>
        {children}
      </span>
    )
  }
  return (
    <label {...rest} htmlFor={htmlFor} className={look}>
      {children}
    </label>
  )
}
