import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '../class-names.ts'
import { SelectField } from '../controls/SelectField.tsx'
import { HOUR_OPTIONS, MINUTE_OPTIONS, roundMinuteToStep, timeParts } from './clock-options.ts'
import { localizeDigits } from './format.ts'

interface ClockSelectProps {
  label: string
  /** "HH:MM" */
  value: string
  onChange: (time: string) => void
  /** With a word for "none" the time may be left empty; without, what is no time shows as 00:00. */
  words: { hour: string; minute: string; none?: string }
  className?: string
}

/** An hour and a minute, in the order of a clock's face in both languages. */
export function ClockSelect({ label, value, onChange, words, className }: ClockSelectProps) {
  const { i18n } = useTranslation()
  const parts = timeParts(value.trim())
  const unset = words.none ? '' : '00'
  const hour = parts.hour || unset
  const minute = roundMinuteToStep(parts.minute) || unset
  const none = words.none && <option value="">{words.none}</option>
  const optionOf = (digits: string) => (
    <option key={digits} value={digits}>
      {localizeDigits(digits, i18n.language)}
    </option>
  )
  return (
    <fieldset
      dir="ltr"
      aria-label={label}
      className={mergeClassNames('flex min-w-0 items-center gap-1', className)}
    >
      <SelectField
        aria-label={`${label} · ${words.hour}`}
        value={hour}
        onChange={({ target }) => onChange(target.value && `${target.value}:${minute || '00'}`)}
        className="flex-1"
      >
        {none}
        {HOUR_OPTIONS.map(optionOf)}
      </SelectField>
      <span aria-hidden="true" className="font-bold">
        :
      </span>
      <SelectField
        aria-label={`${label} · ${words.minute}`}
        disabled={!hour}
        value={minute}
        onChange={({ target }) => onChange(`${hour}:${target.value}`)}
        className={hour ? 'flex-1' : 'flex-1 opacity-45'}
      >
        {!minute && none}
        {MINUTE_OPTIONS.map(optionOf)}
      </SelectField>
    </fieldset>
  )
}
