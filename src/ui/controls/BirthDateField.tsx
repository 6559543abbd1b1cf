import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import { type BirthDate, birthDateParts } from '../time/birth-date.ts'
import { BirthDatePicker } from './BirthDatePicker.tsx'
import { FieldHint } from './FieldHint.tsx'
import { FieldLabel } from './FieldLabel.tsx'

interface BirthDateFieldProps {
  label: string
  value: BirthDate
  onChange: (changes: Partial<BirthDate>) => void
  error?: string
  disabled?: boolean
}

export function BirthDateField({ label, value, onChange, error, disabled }: BirthDateFieldProps) {
  const { i18n } = useTranslation()
  const id = useId()
  return (
    <div className="flex flex-col gap-2">
      <FieldLabel id={id}>{label}</FieldLabel>
      <BirthDatePicker
        aria-labelledby={id}
        parts={birthDateParts(value, i18n.language)}
        onPartsChange={(parts) => onChange({ parts })}
        onChange={(dateOfBirth) => onChange({ dateOfBirth })}
        invalid={error !== undefined}
        disabled={disabled}
      />
      {error && <FieldHint error>{error}</FieldHint>}
    </div>
  )
}
