import type { i18n } from 'i18next'
import type { Texts, Translated } from '#i18n/texts.ts'
import type { Language } from '../config/profile.ts'
import type { StoredValues } from '../page/storage.ts'
import {
  dirForLanguage,
  firstBootLanguage,
  type LanguageProfile,
  languageOf,
} from './language-rules.ts'

const STORAGE_KEY = 'quorel_lang'

/** The page whose language this is; a test brings its own. */
export interface LanguagePage {
  storage: StoredValues
  /** Its language and direction are the whole document's. */
  root: Pick<HTMLElement, 'lang' | 'dir'> | undefined
  preferredLanguages: readonly string[]
  /** Another tab changed a stored value. */
  onStoredChange(listener: (key: string | null, value: string | null) => void): void
}

/**
 * The language of one page: which one it starts in, how a choice is kept and followed by the other
 * tabs, and the texts that are shown in it.
 */
export function createLanguage(texts: i18n, page: LanguagePage, profile: LanguageProfile) {
  /** What somebody has chosen on this device. */
  const storedLanguage = (): Language | null => languageOf(page.storage.read(STORAGE_KEY))

  const initialLanguage = (): Language =>
    storedLanguage() ?? firstBootLanguage(profile, page.preferredLanguages)

  const currentLanguage = (): Language =>
    languageOf(page.root?.lang) ?? (texts.language === 'fa' ? 'fa' : 'en')

  function setLanguage(language: Language, { store = true } = {}): void {
    if (page.root) {
      page.root.lang = language
      page.root.dir = dirForLanguage(language)
    }
    if (store) page.storage.write(STORAGE_KEY, language)
    if (texts.language !== language) void texts.changeLanguage(language)
  }

  /**
   * Adds what the calling part of the client shows; call it where that part is loaded, before it
   * draws. Always both languages: the person may change it at any moment.
   */
  function addTexts<English extends object>(
    namespace: keyof Texts,
    { en, fa }: { en: English; fa: Translated<English> },
  ): void {
    texts.addResourceBundle('en', namespace, en, true, true)
    texts.addResourceBundle('fa', namespace, fa, true, true)
  }

  const first = initialLanguage()
  void texts.init({
    lng: first,
    fallbackLng: 'en',
    supportedLngs: ['fa', 'en'],
    defaultNS: 'common',
    // Present, though empty, so that the texts can be used at once.
    resources: {},
    returnEmptyString: false,
    // React escapes what it draws.
    interpolation: { escapeValue: false },
  })
  setLanguage(first, { store: false })
  page.onStoredChange((key, value) => {
    const chosen = key === STORAGE_KEY && languageOf(value)
    if (chosen) setLanguage(chosen, { store: false })
  })

  return { storedLanguage, currentLanguage, setLanguage, addTexts }
}
