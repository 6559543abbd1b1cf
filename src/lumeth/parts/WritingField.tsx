import { type ComponentProps, useEffect, useId } from 'react'
import { holdPage } from '#core/page/hold-page.ts'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'

interface WritingFieldProps extends Omit<ComponentProps<'textarea'>, 'value' | 'onChange'> {
  label?: string
  value: string
  onChange: (text: string) => void
}

/** A few lines for somebody else to read. The page does not reload by itself while they are unsent. */
export function WritingField({ label, value, onChange, ...rest }: WritingFieldProps) {
  const id = useId()
  const isWritten = value.trim() !== ''
  useEffect(() => (isWritten ? holdPage() : undefined), [isWritten])
  return (
    <div className="grid gap-2">
      {label && <FieldLabel htmlFor={id}>{label}</FieldLabel>}
      <Textarea
        {...rest}
        id={id}
        // Empty, it would turn its placeholder to the left.
        dir={isWritten ? 'auto' : undefined}
        value={value}
        onChange={({ target }) => onChange(target.value)}
      />
    </div>
  )
}
