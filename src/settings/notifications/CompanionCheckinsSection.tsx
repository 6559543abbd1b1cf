import { useTranslation } from 'react-i18next'
import type { CompanionSettings } from '#core/account/assistant-profile.ts'
import { deviceTimeZone } from '#core/time/time-zones.ts'
import { AppButton } from '#ui/controls/AppButton.tsx'
import { MutedText } from '#ui/text/StyledText.tsx'
import { localizeDigits } from '#ui/time/format.ts'
import { SwitchRow } from '../page/SwitchRow.tsx'
import { formatClockMinutes, otherTimeName, parseClockMinutes } from './clock.ts'
import { RetryLine } from './RetryLine.tsx'
import { companion, useLiveSetting } from './schedules.ts'
import { TimeStepper } from './TimeStepper.tsx'

const COMPANION_STEP_MIN = 30

const MESSAGES = [
  { field: 'morning', labelKey: 'p8b.cmpMorning' },
  { field: 'evening', labelKey: 'p8b.cmpEvening' },
] as const

/** Saves a change with the present time zone: the times are meant where the phone is now. */
const change = (fields: Partial<CompanionSettings>) =>
  companion.change({ ...fields, timezone: deviceTimeZone() })

/** The two messages a day that the family's assistant sends by itself. */
export function CompanionCheckinsSection() {
  const { t } = useTranslation('settings')
  const { read, unsaved, isSaving, hasFailed } = useLiveSetting(companion)
  const settings = read.data && { ...read.data, ...unsaved }
  if (settings?.available === false) return null
  return (
    <div>
      <SwitchRow
        label={t('p8b.cmpTitle')}
        caption={t('p8b.cmpSub')}
        checked={settings?.enabled ?? false}
        disabled={!settings}
        onChange={(enabled) => change({ enabled })}
      />
      {read.isLoadingError && <RetryLine text={t('p8b.cmpLoadFailed')} onRetry={read.refetch} />}
      {settings?.enabled && <Times settings={settings} />}
      {settings && !settings.enabled && (
        <MutedText className="px-4 pb-3">{t('p8b.cmpOff')}</MutedText>
      )}
      {hasFailed && (
        <RetryLine text={t('p8b.cmpSaveFailed')} busy={isSaving} onRetry={companion.retry} />
      )}
    </div>
  )
}

function Times({ settings }: { settings: CompanionSettings }) {
  const { t, i18n } = useTranslation('settings')
  const { defaults } = settings
  const zone = otherTimeName(settings.timezone, i18n.language)
  const localized = ({ morning, evening }: typeof defaults) => ({
    morning: localizeDigits(morning, i18n.language),
    evening: localizeDigits(evening, i18n.language),
  })
  return (
    <>
      {MESSAGES.map(({ field, labelKey }) => (
        <CompanionTimeStepper
          key={field}
          labelKey={labelKey}
          clock={settings[field]}
          onChange={(clock) => change({ [field]: clock })}
        />
      ))}
      <MutedText className="px-4 pb-3">
        {zone
          ? t('p8b.cmpSummaryZone', { ...localized(settings), zone })
          : t('p8b.cmpSummary', localized(settings))}
      </MutedText>
      {MESSAGES.some(({ field }) => settings[field] !== defaults[field]) && (
        <AppButton
          variant="text"
          size="sm"
          className="mx-0.5 mb-2 whitespace-normal text-start"
          onClick={() => change({ morning: defaults.morning, evening: defaults.evening })}
        >
          {t('p8b.cmpReset', localized(defaults))}
        </AppButton>
      )}
    </>
  )
}

interface CompanionTimeStepperProps {
  labelKey: (typeof MESSAGES)[number]['labelKey']
  clock: string
  onChange: (clock: string) => void
}

function CompanionTimeStepper({ labelKey, clock, onChange }: CompanionTimeStepperProps) {
  const { i18n } = useTranslation()
  return (
    <TimeStepper
      labelKey={labelKey}
      time={localizeDigits(clock, i18n.language)}
      onStep={(direction) =>
        onChange(formatClockMinutes(parseClockMinutes(clock) + direction * COMPANION_STEP_MIN))
      }
    />
  )
}
