/*
 * Shows the flag and dial code of the chosen country, as plain text or as a button that opens the
 * picker. The country belongs to the caller: a choice goes out through onChoose and comes back as
 * a prop, and just the open state is kept here.
 */
import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { useTranslation } from 'react-i18next'
import { phoneCountryLocked, profile } from '#core/config/profile.ts'
import { CountryPicker } from '../phone/CountryPicker.tsx'
import { type Country, flagEmoji } from '../phone/countries.ts'

interface DialCodeProps {
  country: Country
  disabled: boolean
  onChoose: (country: Country) => void
}

/**
 * Grows by 1 against the 999 of the input in PhoneStep, so the input gets nearly all the spare
 * room on a shared line. Once the input wraps, this fills its own line.
 */
const LOOK =
  'flex min-h-tap flex-[1_0_auto] items-center gap-2 bg-page pl-3.5 pr-3 text-text-secondary shadow-[0_0_0_1px_var(--qu-hairline)]'

/** The country in front of the number. Where a build knows only one, it is not a choice. */
export function DialCode({ country, disabled, onChoose }: DialCodeProps) {
  const { t } = useTranslation('auth')
  const [isOpen, setOpen] = useState(false)
  const shown = (
    <>
      <span aria-hidden="true">{flagEmoji(country.code)}</span>
      {country.dial}
    </>
  )
  if (phoneCountryLocked) {
    return (
      <span data-testid="login-dial-fixed" className={LOOK}>
        {shown}
      </span>
    )
  }
  // An aria-label replaces the text inside a button, so the dial code has to be repeated in it.
  return (
    <>
      <button
        type="button"
        aria-label={`${t('login.countryCodeAria')} ${country.dial}`}
        aria-haspopup="dialog"
        disabled={disabled}
        onClick={() => setOpen(true)}
        className={LOOK}
      >
        {shown}
        <ChevronDown aria-hidden="true" size={16} />
      </button>
      <CountryPicker
        open={isOpen}
        onOpenChange={setOpen}
        selectedCode={country.code}
        onSelect={onChoose}
        withDial
        title={t('countrySheet.dialTitle')}
        searchPlaceholder={t('countrySheet.dialSearchPh')}
        pinnedCodes={profile.phoneCountries}
      />
    </>
  )
}
