import { type ComponentProps, useId } from 'react'
import { FieldHint } from './FieldHint.tsx'
import { FieldLabel } from './FieldLabel.tsx'
import { fieldInputClass } from './field-classes.ts'

interface TextFieldProps extends Omit<ComponentProps<'input'>, 'onChange'> {
  label: string
  onChange: (text: string) => void
  error?: string
  hint?: string
}

/** A line of text with its label above, and below it what is wrong or good to know. */
export function TextField({ label, onChange, error, hint, id, ...rest }: TextFieldProps) {
  const ownId = useId()
  const fieldId = id ?? ownId
  const note = error ?? hint
  return (
    <div className="flex flex-col gap-2">
      <FieldLabel htmlFor={fieldId}>{label}</FieldLabel>
      <input
        {...rest}
        id={fieldId}
        onChange={(event) => onChange(event.target.value)}
        aria-invalid={error !== undefined || undefined}
        aria-describedby={note && `${fieldId}-note`}
        className={fieldInputClass(error !== undefined)}
      />
      {note && (
        <FieldHint id={`${fieldId}-note`} error={error !== undefined}>
          {note}
        </FieldHint>
      )}
    </div>
  )
}
