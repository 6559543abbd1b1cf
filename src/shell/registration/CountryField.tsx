import { useId, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { ListGroup } from '#ui/lists/ListGroup.tsx'
import { ListRow } from '#ui/lists/ListRow.tsx'
import { CountryPicker } from '../phone/CountryPicker.tsx'
import { findCountry, flagEmoji } from '../phone/countries.ts'
import { countryName } from '../phone/country-names.ts'

interface CountryFieldProps {
  code: string | null
  onChange: (code: string) => void
  error?: string
}

/** Where somebody lives. */
export function CountryField({ code, onChange, error }: CountryFieldProps) {
  const { t, i18n } = useTranslation('auth')
  const id = useId()
  const [isOpen, setOpen] = useState(false)
  const country = findCountry(code)
  return (
    <div className="flex flex-col gap-2">
      <FieldLabel id={id}>{t('setup.country')}</FieldLabel>
      <ListGroup className={error ? 'border-error' : ''}>
        <ListRow
          id={`${id}-row`}
          data-testid="setup-country"
          aria-labelledby={`${id} ${id}-row`}
          aria-haspopup="dialog"
          aria-invalid={error !== undefined || undefined}
          leading={country && flagEmoji(country.code)}
          title={country ? countryName(country, i18n.language) : t('countrySheet.countryTitle')}
          onClick={() => setOpen(true)}
        />
      </ListGroup>
      <FieldHint error={error !== undefined}>{error ?? t('setup.countryHint')}</FieldHint>
      <CountryPicker
        open={isOpen}
        onOpenChange={setOpen}
        selectedCode={code ?? undefined}
        onSelect={(chosen) => onChange(chosen.code)}
        title={t('countrySheet.countryTitle')}
        searchPlaceholder={t('countrySheet.countrySearchPh')}
      />
    </div>
  )
}
