import { useTranslation } from 'react-i18next'
import '#journey/texts.ts'
import { ClockSelect } from '#ui/controls/ClockSelect.tsx'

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
      <span aria-hidden="true" className="text-small font-medium text-text-secondary">
        {props.label}
      </span>
      <ClockSelect {...props} words={{ hour: t('time.hour'), minute: t('time.minute') }} />
    </div>
  )
}
