/*
 * Puts a visible label above a ClockSelect. The label is hidden from screen readers, as
 * ClockSelect receives the same text with the other props, besides the words for hour and minute.
 */
import { useTranslation } from 'react-i18next'
import '#journey/texts.ts'
import { FieldLabel } from '#ui/controls/FieldLabel.tsx'
import { ClockSelect } from '#ui/time/ClockSelect.tsx'

interface TimeSelectProps {
  label: string
  /** "HH:MM" */
  value: string
  onChange: (time: string) => void
}

export function TimeSelect(props: TimeSelectProps) {
  const { t } = useTranslation('lumeth')
  return (
    <div className="grid min-w-0 gap-1.5">
      <FieldLabel aria-hidden="true">{props.label}</FieldLabel>
      <ClockSelect {...props} words={{ hour: t('time.hour'), minute: t('time.minute') }} />
    </div>
  )
}
