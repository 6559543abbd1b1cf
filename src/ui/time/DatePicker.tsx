import { type ComponentProps, useRef, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { mergeClassNames } from '../class-names.ts'
import { fieldInputClass } from '../controls/field-classes.ts'
import { fromIsoDay, monthGrid } from './calendar.ts'
import { formatLongDate } from './format.ts'
import { MonthCalendar } from './MonthCalendar.tsx'

interface DatePickerProps
  extends Omit<ComponentProps<'button'>, 'value' | 'onChange' | 'children'> {
  /** The chosen day, such as "2026-03-21", in every calendar; empty for none. */
  value: string
  onChange: (isoDay: string) => void
  placeholder?: string
  /** The earliest day that can be chosen. */
  minDate?: string
}

/** A field that opens a calendar below it. `className` is for both, all else for the field. */
export function DatePicker({
  value,
  onChange,
  placeholder,
  minDate,
  className,
  ...rest
}: DatePickerProps) {
  const { t, i18n } = useTranslation()
  const { language } = i18n
  const field = useRef<HTMLButtonElement>(null)
  const [isOpen, setOpen] = useState(false)
  const chosen = fromIsoDay(value)
  const [shown, setShown] = useState(() => chosen ?? new Date())

  return (
    <div className={mergeClassNames('grid gap-2', className)}>
      <button
        type="button"
        {...rest}
        ref={field}
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
        className={mergeClassNames(
          fieldInputClass(rest['aria-invalid'] === true),
          'min-h-tap text-start disabled:opacity-45',
          !chosen && 'text-text-faint',
        )}
      >
        {chosen ? formatLongDate(chosen, language) : (placeholder ?? t('datePicker.pick'))}
      </button>
      {isOpen && (
        <MonthCalendar
          grid={monthGrid(shown, language)}
          onStep={setShown}
          value={value}
          minDate={minDate}
          onChoose={(day) => {
            onChange(day)
            setOpen(false)
            // The pressed day is gone: without this the keyboard would start at the top again.
            field.current?.focus()
          }}
        />
      )}
    </div>
  )
}
