import { useTranslation } from 'react-i18next'
import type { QuietHours } from '#core/notifications/notification-service.ts'
import { deviceTimeZone } from '#core/time/time-zones.ts'
import { MutedText } from '#ui/text/StyledText.tsx'
import { SwitchRow } from '../page/SwitchRow.tsx'
import { formatQuietHour, otherTimeName, withinDay } from './clock.ts'
import { RetryLine } from './RetryLine.tsx'
import { quietHours, useLiveSetting } from './schedules.ts'
import { TimeStepper } from './TimeStepper.tsx'

const QUIET_HOURS_DEFAULT_START = 21 * 60
const QUIET_HOURS_DEFAULT_END = 7 * 60
const QUIET_HOURS_STEP_MIN = 30

const NEVER_SET: QuietHours = {
  enabled: false,
  startMin: QUIET_HOURS_DEFAULT_START,
  endMin: QUIET_HOURS_DEFAULT_END,
  timezone: null,
}

const ENDS = [
  { field: 'startMin', labelKey: 'p8b.qhStart' },
  { field: 'endMin', labelKey: 'p8b.qhEnd' },
] as const

export function QuietHoursSection() {
  const { t, i18n } = useTranslation('settings')
  const { read, unsaved, isSaving, hasFailed } = useLiveSetting(quietHours)
  const hours = unsaved ?? read.data ?? NEVER_SET
  const zone = otherTimeName(hours.timezone, i18n.language)
  const timeOf = (minutes: number) => formatQuietHour(minutes, i18n.language)
  return (
    <div>
      <SwitchRow
        label={t('p8b.qhTitle')}
        caption={t('p8b.qhSub')}
        checked={hours.enabled}
        disabled={read.data === undefined}
        onChange={(enabled) => quietHours.change({ ...hours, enabled, timezone: deviceTimeZone() })}
      />
      {read.isLoadingError && <RetryLine text={t('p8b.qhLoadFailed')} onRetry={read.refetch} />}
      {hours.enabled && (
        <>
          {ENDS.map(({ field, labelKey }) => (
            <QuietHourStepper
              key={field}
              labelKey={labelKey}
              minutes={hours[field]}
              onChange={(minutes) => quietHours.change({ ...hours, [field]: minutes })}
            />
          ))}
          <MutedText className="px-4 pb-3">
            {t('p8b.qhSummary', { range: `${timeOf(hours.startMin)} – ${timeOf(hours.endMin)}` })}
            {zone && ` ${t('p8b.qhZone', { zone })}`}
          </MutedText>
        </>
      )}
      {hasFailed && (
        <RetryLine text={t('p8b.qhSaveFailed')} busy={isSaving} onRetry={quietHours.retry} />
      )}
    </div>
  )
}

interface QuietHourStepperProps {
  labelKey: (typeof ENDS)[number]['labelKey']
  minutes: number
  onChange: (minutes: number) => void
}

function QuietHourStepper({ labelKey, minutes, onChange }: QuietHourStepperProps) {
  const { i18n } = useTranslation()
  return (
    <TimeStepper
      labelKey={labelKey}
      time={formatQuietHour(minutes, i18n.language)}
      onStep={(direction) => onChange(withinDay(minutes + direction * QUIET_HOURS_STEP_MIN))}
    />
  )
}
