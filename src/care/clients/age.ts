import { counted, type Digits, type GrowthText } from '#skills/growth/sentences.ts'

export function clientAgeLabel(t: GrowthText, digits: Digits, ageMonths: number | null) {
  if (ageMonths === null) return null
  return ageMonths < 24
    ? t('practitioner.clients.ageMonths', counted(digits, ageMonths))
    : t('practitioner.clients.ageYears', counted(digits, Math.floor(ageMonths / 12)))
}
