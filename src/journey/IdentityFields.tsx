import { useTranslation } from 'react-i18next'
import type { ChildFormValue } from '#account/child/child-form.ts'
import { TextField } from '#ui/controls/TextField.tsx'
import { BirthDateField } from '#ui/time/BirthDateField.tsx'
import { isInFuture } from '#ui/time/birth-date.ts'

interface IdentityFieldsProps {
  value: ChildFormValue
  onChange: (changes: Partial<ChildFormValue>) => void
  disabled?: boolean
}

export function IdentityFields({ value, onChange, disabled }: IdentityFieldsProps) {
  const { t } = useTranslation('journey')
  return (
    <>
      {(['firstName', 'lastName'] as const).map((name) => (
        <TextField
          key={name}
          label={t(`setup.${name}`)}
          placeholder={t(`setup.${name}Placeholder`)}
          // The browser would offer the parent's own name.
          autoComplete="off"
          value={value[name]}
          onChange={(text) => onChange({ [name]: text })}
          // A field that is disabled takes the keyboard's place with it.
          readOnly={disabled}
        />
      ))}
      <BirthDateField
        label={t('setup.dob')}
        value={value}
        onChange={onChange}
        disabled={disabled}
        error={isInFuture(value.dateOfBirth) ? t('setup.dobFuture') : undefined}
      />
    </>
  )
}
