import type { TFunction } from 'i18next'
import { trimmedName } from '#lib/direction-overrides.ts'

/** Professions as the services name them, in the order of every list. */
export const PRACTITIONER_SPECIALTIES = [
  'speech_therapist',
  'occupational_therapist',
  'psychologist',
  'special_educator',
  'behavior_analyst',
  'physiotherapist',
  'other',
] as const

export type Specialty = (typeof PRACTITIONER_SPECIALTIES)[number]

/** How much the services keep of a profession in the person's own words. */
export const SPECIALTY_OTHER_MAX = 80

export function normaliseSpecialty(text: string | null | undefined): Specialty | null {
  return PRACTITIONER_SPECIALTIES.find((key) => key === text?.trim()) ?? null
}

export function specialtyLabel(t: TFunction<'auth'>, key: Specialty): string {
  return t(`specialty.${key}`)
}

/** A profession as it is read, whether it is one of ours or in the person's own words. */
export function professionLabel(t: TFunction<'auth'>, text: string | null | undefined) {
  const key = normaliseSpecialty(text)
  return key ? specialtyLabel(t, key) : trimmedName(text)
}

export function specialtyToSend(choice: Specialty, ownWords: string): string {
  if (choice !== 'other') return choice
  return ownWords.trim().slice(0, SPECIALTY_OTHER_MAX) || choice
}
