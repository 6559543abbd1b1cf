import { aged, type Digits, type GrowthText } from '#skills/growth/sentences.ts'

export function clientAgeLabel(t: GrowthText, digits: Digits, ageMonths: number | null) {
  if (ageMonths === null) return null
  const age = aged(digits, ageMonths)
  return t(`practitioner.clients.${age.context ? 'ageMonths' : 'ageYears'}`, age)
}
