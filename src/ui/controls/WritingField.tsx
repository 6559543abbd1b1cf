import { type ComponentProps, useId } from 'react'
import { FieldHint } from './FieldHint.tsx'
import { FieldLabel } from './FieldLabel.tsx'
import { Textarea } from './Textarea.tsx'

interface WritingFieldProps extends Omit<ComponentProps<'textarea'>, 'onChange'> {
  label: string
  value: string
  onChange?: (text: string) => void
  hint?: string
}

/** A `TextField` for several lines. */
export function WritingField({ label, onChange, hint, ...rest }: WritingFieldProps) {
  const id = useId()
  return (
    <div className="flex flex-col gap-2">
      <FieldLabel htmlFor={id}>{label}</FieldLabel>
      <Textarea
        {...rest}
        id={id}
        aria-describedby={hint && `${id}-hint`}
        onChange={({ target }) => onChange?.(target.value)}
        className="rounded-field border-[1.5px] px-3.5 medium:text-body"
      />
      {hint && <FieldHint id={`${id}-hint`}>{hint}</FieldHint>}
    </div>
  )
}
