import type { ComponentProps } from 'react'
import { mergeClassNames } from '../class-names.ts'
import { compactFieldClass } from './field-classes.ts'

/** The compact field of dialogs and search bars. Forms of a screen take `fieldInputClass`. */
export function TextInput({ className, type = 'text', ...rest }: ComponentProps<'input'>) {
  return (
    <input
      type={type}
      data-slot="input"
      {...rest}
      className={mergeClassNames(compactFieldClass, 'h-9', className)}
    />
  )
}
