import { type ComponentProps, useEffect, useId } from 'react'
import { holdPage } from '#core/page/hold-page.ts'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { Textarea } from '#ui/controls/Textarea.tsx'

interface NoteFieldProps extends Omit<ComponentProps<'textarea'>, 'onChange'> {
  label: string
  value: string
  onChange?(text: string): void
}

export function NoteField({ label, value, onChange, ...rest }: NoteFieldProps) {
  const id = useId()
  const isWritten = value !== ''
  useEffect(() => (isWritten ? holdPage() : undefined), [isWritten])
  return (
    <div className="flex flex-col gap-2">
      <FieldLabel htmlFor={id}>{label}</FieldLabel>
      <Textarea
        {...rest}
        id={id}
        dir={isWritten ? 'auto' : undefined}
        className="rounded-field border-[1.5px] px-3.5"
        value={value}
        onChange={(event) => onChange?.(event.target.value)}
      />
    </div>
  )
}

export function WrittenText({
  children,
  className = '',
}: {
  children: string
  className?: string
}) {
  return (
    <p
      className={`whitespace-pre-line [unicode-bidi:plaintext] [overflow-wrap:anywhere] ${className}`}
    >
      {children}
    </p>
  )
}
