import type { ComponentProps } from 'react'
import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '../class-names.ts'
import { SelectField } from '../controls/SelectField.tsx'
import {
  BIRTH_YEAR_SPAN,
  currentYearFor,
  daysInMonthFor,
  jalaliToDate,
  monthNames,
  toIsoDay,
} from './calendar.ts'
import { localizeDigits } from './format.ts'

/** A birth date in the calendar that the person reads; what is not chosen yet is null. */
export interface BirthDateParts {
  year: number | null
  month: number | null
  day: number | null
}

interface BirthDatePickerProps extends Omit<ComponentProps<'fieldset'>, 'onChange'> {
  parts: BirthDateParts
  onPartsChange: (parts: BirthDateParts) => void
  /** The chosen day, such as "2019-03-21"; empty while it is not complete. */
  onChange: (isoDay: string) => void
  invalid?: boolean
}

/** In one row, until the letters are so large that a name of a month would be cut. */
const WIDTHS = {
  day: 'flex-[1_1_3.7rem]',
  month: 'flex-[1.6_1_5.92rem]',
  year: 'flex-[1.25_1_4.625rem]',
}

const upTo = (last: number) => Array.from({ length: last }, (_, index) => index + 1)

export function BirthDatePicker({
  parts,
  onPartsChange,
  onChange,
  invalid = false,
  className,
  ...rest
}: BirthDatePickerProps) {
  const { t, i18n } = useTranslation()
  const { language } = i18n
  const thisYear = currentYearFor(language)
  const { year, month } = parts
  const lastDay = year && month ? daysInMonthFor(year, month, language) : 31
  const number = (value: number) => ({ value, text: localizeDigits(value, language) })
  const fields = [
    { part: 'day', options: upTo(lastDay).map(number) },
    {
      part: 'month',
      options: monthNames(language).map((text, index) => ({ value: index + 1, text })),
    },
    {
      part: 'year',
      options: upTo(BIRTH_YEAR_SPAN + 1).map((count) => number(thisYear + 1 - count)),
    },
  ] as const

  function choose(part: keyof BirthDateParts, chosen: string) {
    const next = { ...parts, [part]: chosen ? Number(chosen) : null }
    const date =
      next.year && next.month && next.day
        ? jalaliToDate(next.year, next.month, next.day, language)
        : null
    // The month may be too short for the day that was chosen before.
    if (next.year && next.month && !date) next.day = null
    onPartsChange(next)
    onChange(date ? toIsoDay(date) : '')
  }

  return (
    <fieldset
      {...rest}
      aria-invalid={invalid || undefined}
      // On the narrowest phones a year with the usual margins would lose its first digits.
      className={mergeClassNames(
        'flex flex-wrap gap-1.5 [&_select]:pe-7 [&_select]:ps-2.5',
        className,
      )}
    >
      {fields.map(({ part, options }) => (
        <SelectField
          key={part}
          aria-label={t(`birthDate.${part}`)}
          className={WIDTHS[part]}
          aria-invalid={invalid || undefined}
          value={parts[part] ?? ''}
          onChange={(event) => choose(part, event.target.value)}
        >
          <option value="">{t(`birthDate.${part}`)}</option>
          {options.map(({ value, text }) => (
            <option key={value} value={value}>
              {text}
            </option>
          ))}
        </SelectField>
      ))}
    </fieldset>
  )
}
