import { useMemo } from 'react'
import { useTranslation } from 'react-i18next'
import { isolated } from '#lib/direction-overrides.ts'
import { localizeDigits } from '#ui/time/format.ts'
import { useGrowthPersona } from './persona.ts'
import type { Digits, GrowthText } from './sentences.ts'
import '../texts.ts'

/**
 * The texts of a screen that both see: a practitioner reads their own wording where there is one.
 * Their view loads it, with `practitioner-texts.ts`; a family never fetches it.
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

/** How a write ended, for whoever reads it on a screen that does not show what was written about. */
export const leftText = (t: GrowthText, title: string, isUnsure: boolean) =>
  t(`growth.left.${isUnsure ? 'unknown' : 'failed'}`, { title: isolated(title) })
