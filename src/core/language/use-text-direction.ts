import { useTranslation } from 'react-i18next'
import { dirForLanguage } from './language-rules.ts'
// Sets up what the hook reads.
import './language.ts'

/** Follows every change of the language. */
export function useTextDirection(): 'rtl' | 'ltr' {
  return dirForLanguage(useTranslation().i18n.language)
}

export function useIsRtl(): boolean {
  return useTextDirection() === 'rtl'
}
