import { useTranslation } from 'react-i18next'
import { DEFAULT_TIME_ZONE } from '#core/time/time-zones.ts'
import { MutedText } from '#ui/text/StyledText.tsx'
import { formatLongDate, formatTime, isOtherClock } from '#ui/time/format.ts'
import type { CareWindow } from '../api/records.ts'
import './texts.ts'

/** When the care is by the host's clock, for whoever arranges it from another time zone. */
export function IranTime({ startsAt, endsAt }: Pick<CareWindow, 'startsAt' | 'endsAt'>) {
  const { t, i18n } = useTranslation('lumeth')
  const { language } = i18n
  if (!isOtherClock(startsAt, DEFAULT_TIME_ZONE)) return null
  const from = formatTime(startsAt, language, DEFAULT_TIME_ZONE)
  const to = formatTime(endsAt, language, DEFAULT_TIME_ZONE)
  const date = formatLongDate(startsAt, language, DEFAULT_TIME_ZONE)
  return <MutedText>{t('care.inIran', { date, from, to })}</MutedText>
}
