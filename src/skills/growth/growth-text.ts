import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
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

/** What is said of a write that went wrong, on a screen that does not show what was written about. */
export const leftText = (t: GrowthText, title: string, isUnsure: boolean) =>
  t(`growth.left.${isUnsure ? 'unknown' : 'failed'}`, { title: isolated(title) })
