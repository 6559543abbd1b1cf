/*
 * Draws the field for a practitioner's number as a controlled input: what is typed goes through
 * `normaliseLicenseNumber` to the caller and comes back as `value`. The profession picks the label
 * and decides whether the hint about the prefix is shown. The hints share one element, which
 * `aria-describedby` ties to the input.
 */
import { useEffect, useId, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { FieldHint } from '#ui/controls/FieldHint.tsx'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { fieldInputClass } from '#ui/controls/field-classes.ts'
import { reshapeInput } from '#ui/controls/reshape-input.ts'
import {
  LICENSE_NUMBER_MAX_DIGITS,
  type LicenseProfession,
  licenseNumberKey,
  normaliseLicenseNumber,
} from './licence.ts'

interface LicenseNumberFieldProps {
  profession: LicenseProfession
  value: string
  onChange: (number: string) => void
  disabled?: boolean
  /** Scrolls to itself when it appears below what was just chosen. */
  reveal?: boolean
}

export function LicenseNumberField({
  profession,
  value,
  onChange,
  disabled,
  reveal = true,
}: LicenseNumberFieldProps) {
  const { t } = useTranslation('auth')
  const id = useId()
  const place = useRef<HTMLDivElement>(null)

  // Scrolls in the next frame, and `nearest` leaves a field that is already in view where it is.
  // The cleanup cancels a frame still waiting when the field goes away.
  useEffect(() => {
    if (!reveal) return
    const frame = requestAnimationFrame(() => place.current?.scrollIntoView({ block: 'nearest' }))
    return () => cancelAnimationFrame(frame)
  }, [reveal])

  // Normalising keeps up to 16 digits, so a number of 9 to 16 stays visible and is marked, not cut
  // to fit: `123456789` stays whole and shows the error. One that is too short, such as `1`, is
  // not marked here.
  const isTooLong = value.length > LICENSE_NUMBER_MAX_DIGITS
  return (
    <div ref={place} className="flex flex-col gap-2">
      <FieldLabel htmlFor={id}>{t(licenseNumberKey(profession))}</FieldLabel>
      <input
        id={id}
        value={value}
        onChange={(event) => onChange(reshapeInput(event.target, normaliseLicenseNumber))}
        // A field that is disabled takes the keyboard's place with it.
        readOnly={disabled}
        required
        inputMode="numeric"
        autoComplete="off"
        enterKeyHint="done"
        dir="ltr"
        aria-invalid={isTooLong || undefined}
        aria-describedby={`${id}-hints`}
        className={`${fieldInputClass(isTooLong)} rtl:text-right`}
      />
      <div id={`${id}-hints`} className="flex flex-col gap-1">
        {isTooLong && <FieldHint error>{t('license.error.invalid')}</FieldHint>}
        {profession !== 'psychologist' && (
          <FieldHint>
            {t('license.irimcHint', {
              // Persian letters and a hyphen, which an English line would turn round.
              prefix: `\u2067${t(`license.prefix.${profession}`)}\u2069`,
            })}
          </FieldHint>
        )}
        <FieldHint>{t('license.why')}</FieldHint>
        <FieldHint>{t('license.nameNote')}</FieldHint>
      </div>
    </div>
  )
}
