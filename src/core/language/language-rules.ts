import type { BuildProfile, Language } from '../config/profile.ts'

export function languageOf(value: string | null | undefined): Language | null {
  return value === 'fa' || value === 'en' ? value : null
}

export function dirForLanguage(language: string | undefined): 'rtl' | 'ltr' {
  return language === 'fa' ? 'rtl' : 'ltr'
}

/** Browsers name Persian by its two-letter code, some by one of the three-letter ones. */
const SPOKEN: ReadonlyMap<string | undefined, Language> = new Map([
  ['fa', 'fa'],
  ['per', 'fa'],
  ['fas', 'fa'],
  ['en', 'en'],
])

export type LanguageProfile = Pick<BuildProfile, 'firstBootLanguage' | 'defaultLanguage'>

/** The language of somebody who has never chosen one. */
export function firstBootLanguage(
  profile: LanguageProfile,
  preferredLanguages: readonly string[],
): Language {
  if (profile.firstBootLanguage === 'device') {
    for (const tag of preferredLanguages) {
      const language = SPOKEN.get(tag.toLowerCase().split(/[-_]/)[0])
      if (language) return language
    }
  }
  return profile.defaultLanguage
}
