import { useId } from 'react'
import { useTranslation } from 'react-i18next'
import type { ChildFormValue } from '#account/child/child-form.ts'
import { Chip } from '#ui/controls/Chip.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { TextField } from '#ui/controls/TextField.tsx'
import { BirthDateField } from '#ui/time/BirthDateField.tsx'
import { isInFuture } from '#ui/time/birth-date.ts'

const SEXES = ['girl', 'boy'] as const

interface ChildFieldsProps {
  value: ChildFormValue
  onChange: (changes: Partial<ChildFormValue>) => void
  disabled: boolean
}

export function ChildFields({ value, onChange, disabled }: ChildFieldsProps) {
  const { t } = useTranslation('auth')
  const sexId = useId()
  const common = { disabled, autoComplete: 'off', enterKeyHint: 'next' } as const
  return (
    <>
      <TextField
        {...common}
        label={t('child.firstName')}
        value={value.firstName}
        onChange={(firstName) => onChange({ firstName })}
      />
      <TextField
        {...common}
        label={t('child.lastName')}
        value={value.lastName}
        onChange={(lastName) => onChange({ lastName })}
      />
      <BirthDateField
        label={t('child.birthDate')}
        value={value}
        onChange={onChange}
        disabled={disabled}
        error={isInFuture(value.dateOfBirth) ? t('child.futureDate') : undefined}
      />
      <div className="flex flex-col gap-2">
        <FieldLabel id={sexId}>{t('child.sex')}</FieldLabel>
        {/* biome-ignore lint/a11y/useSemanticElements: two buttons need no fieldset. */}
        <div role="group" aria-labelledby={sexId} className="flex gap-2">
          {SEXES.map((sex) => (
            <Chip
              key={sex}
              pressed={value.sex === sex}
              disabled={disabled}
              onClick={() => onChange({ sex })}
              className="min-h-tap px-5 text-body"
            >
              {t(`child.${sex}`)}
            </Chip>
          ))}
        </div>
      </div>
    </>
  )
}
