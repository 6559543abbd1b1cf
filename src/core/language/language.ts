import i18next, { type TFunction } from 'i18next'
import { initReactI18next } from 'react-i18next'
import authEn from '#i18n/auth/auth.en.ts'
import authFa from '#i18n/auth/auth.fa.ts'
import commonEn from '#i18n/common/common.en.ts'
import commonFa from '#i18n/common/common.fa.ts'
import settingsFirstEn from '#i18n/settings/first.en.ts'
import settingsFirstFa from '#i18n/settings/first.fa.ts'
import type { Texts } from '#i18n/texts.ts'
import { type Language, profile } from '../config/profile.ts'
import { deviceStorage } from '../page/storage.ts'
import { createLanguage, type LanguagePage } from './create-language.ts'

const thisPage: LanguagePage = {
  storage: deviceStorage,
  root: globalThis.document?.documentElement,
  preferredLanguages: [...(navigator.languages ?? []), navigator.language],
  onStoredChange(listener) {
    globalThis.addEventListener?.('storage', ({ key, newValue }) => listener(key, newValue))
  },
}

/** Loading this file gives the document its language and direction, before anything is drawn. */
export const { storedLanguage, currentLanguage, setLanguage, addTexts } = createLanguage(
  i18next.use(initReactI18next),
  thisPage,
  profile,
)

addTexts('common', { en: commonEn, fa: commonFa })
addTexts('auth', { en: authEn, fa: authFa })
addTexts('settings', { en: settingsFirstEn, fa: settingsFirstFa })

/** Texts in a given language, whatever the page's. */
export function textsIn<Namespace extends keyof Texts>(
  language: Language,
  namespace: Namespace,
): TFunction<Namespace> {
  return i18next.getFixedT(language, namespace)
}
