/*
 * Turns a booking into a patient name and a time span ready to show, with both times in the given
 * zone and the current language.
 */
import { useTranslation } from 'react-i18next'
import { formatTime } from '#ui/time/format.ts'
import type { ClinicBooking } from './records.ts'
import './texts.ts'

export function useBookingWords({ patientName, startsAt, endsAt }: ClinicBooking, zone: string) {
  const { t, i18n } = useTranslation('clinic', { keyPrefix: 'today' })
  const at = (instant: string) => formatTime(instant, i18n.language, zone)
  return {
    patient: patientName || t('patientUnnamed'),
    time: t('time', { from: at(startsAt), to: at(endsAt) }),
  }
}
