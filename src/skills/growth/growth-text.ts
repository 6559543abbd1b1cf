import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { localizeDigits } from '#ui/time/format.ts'
import { useGrowthPersona } from './persona.ts'
import type { Digits, GrowthText } from './sentences.ts'
import '../texts.ts'

/**
 * The texts of a screen that families and practitioners share. A practitioner reads a wording of their
 * own where there is one: their view loads it with `practitioner-texts.ts`, and a family never fetches it.
 */
export function useGrowthText(): { t: GrowthText; language: string; digits: Digits } {
  const { t, i18n } = useTranslation('skills')
  const { persona } = useGrowthPersona()
  const language = i18n.language === 'en' ? 'en' : 'fa'
  return useMemo(() => {
    const keysFor = (key: string) =>
      persona === 'family' || key.startsWith('practitioner.')
        ? [key]
        : [`asPractitioner.${key}`, key]
    return {
      t: (key, values) => t(keysFor(key), { ...values, defaultValue: key }),
      language,
      digits: (value) => localizeDigits(value, language),
    }
  }, [t, persona, language])
}
