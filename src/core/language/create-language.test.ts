/*
 * Tries out the language of a page in several simulated tabs, each with an i18next instance of its
 * own. The tabs share one map of stored values, and a write in one is reported to the others. The
 * tests cover the language a visit starts in, how a choice spreads, and how texts fall back.
 */
import { createInstance } from 'i18next'
import { expect, test } from 'vitest'
import { storedValues } from '../page/storage.ts'
import { createLanguage, type LanguagePage } from './create-language.ts'
import type { LanguageProfile } from './language-rules.ts'

const PROFILE = { firstBootLanguage: 'default', defaultLanguage: 'fa' } as const

type StoredChange = Parameters<LanguagePage['onStoredChange']>[0]

/** Tabs of one browser: what one of them stores, the others hear of. */
function browser(stored?: string) {
  const values = new Map(stored === undefined ? [] : [['quorel_lang', stored]])
  const writes: string[] = []
  const tabs = new Set<StoredChange>()

  function openTab(profile: LanguageProfile = PROFILE, preferredLanguages: string[] = []) {
    const root = { lang: 'en', dir: '' }
    const texts = createInstance()
    // Set when `createLanguage` registers its listener. A write skips it, as a browser's storage
    // event does not reach the tab that wrote.
    let own: StoredChange | undefined
    const storage = storedValues(() => ({
      getItem: (key) => values.get(key) ?? null,
      setItem(key, value) {
        values.set(key, value)
        writes.push(value)
        for (const hear of tabs) if (hear !== own) hear(key, value)
      },
      removeItem: (key) => values.delete(key),
    }))
    const onStoredChange = (listener: StoredChange) => {
      own = listener
      tabs.add(listener)
    }
    const page = { storage, root, preferredLanguages, onStoredChange }
    return { ...createLanguage(texts, page, profile), texts, root }
  }
  return { openTab, writes, tabs }
}

// A stored "de" is not supported and counts as nothing stored. Of the device's languages the first
// known one wins by its primary part: "de-AT" is passed over, "fa-IR" gives "fa" and "EN_us" gives
// "en". "constructor" must not match a property that plain objects inherit.
test.each([
  { first: 'default', stored: undefined, preferred: ['en'], starts: 'fa' },
  { first: 'default', stored: 'en', preferred: [], starts: 'en' },
  { first: 'default', stored: 'de', preferred: ['en'], starts: 'fa' },
  { first: 'device', stored: 'fa', preferred: ['en'], starts: 'fa' },
  { first: 'device', stored: undefined, preferred: ['de-AT', 'fa-IR', 'en'], starts: 'fa' },
  { first: 'device', stored: undefined, preferred: ['', 'EN_us', 'fa'], starts: 'en' },
  { first: 'device', stored: undefined, preferred: ['per', 'en'], starts: 'fa' },
  { first: 'device', stored: undefined, preferred: ['de', 'constructor'], starts: 'fa' },
] as const)('first visit by $first, stored $stored, preferred $preferred: $starts', (given) => {
  const { openTab, writes } = browser(given.stored)
  const tab = openTab({ ...PROFILE, firstBootLanguage: given.first }, [...given.preferred])
  expect(tab.texts.language).toBe(given.starts)
  expect(tab.root).toEqual({ lang: given.starts, dir: given.starts === 'fa' ? 'rtl' : 'ltr' })
  // Starting in a language is not a choice, so nothing may be stored.
  expect(writes).toEqual([])
})

test('a choice is stored once and followed by the other tabs', () => {
  const { openTab, writes, tabs } = browser()
  const chooser = openTab()
  const follower = openTab()
  chooser.setLanguage('en')
  for (const tab of [chooser, follower]) {
    expect(tab.texts.language).toBe('en')
    expect(tab.root).toEqual({ lang: 'en', dir: 'ltr' })
  }
  // One entry, though two tabs changed: the follower applies what it hears without storing it
  // again.
  expect(writes).toEqual(['en'])

  // A removed value, an unsupported language and a foreign key must all leave the language alone.
  for (const hear of tabs) {
    hear('quorel_lang', null)
    hear('quorel_lang', 'de')
    hear('another_key', 'fa')
  }
  expect(follower.currentLanguage()).toBe('en')
})

test('texts fall back to English, then to their key, and count as their language does', () => {
  const { texts, addTexts, setLanguage } = browser().openTab()
  // The empty Persian text counts as missing, so the English one is shown in its place.
  addTexts('auth', {
    en: { only: 'For {{name}}', file_one: 'One file', file_other: '{{n}} files', both: { a: 'A' } },
    fa: { only: '', file_one: 'هیچ یا یک', file_other: '{{n}} فایل', both: { a: 'الف' } },
  })
  // A later part of the same namespace leaves the first one as it is.
  addTexts('auth', { en: { both: { b: 'B' } }, fa: { both: { b: 'ب' } } })

  const text = (key: string, values = {}) =>
    String(texts.t(`auth:${key}` as never, values as never))
  // Persian puts a count of 0 in its "one" form, English in "other". `n` is only the number
  // printed, while `count` picks the form. The "<b>" must come out unescaped.
  const shown = () => [
    text('only', { name: '<b>' }),
    text('nowhere.at.all'),
    text('file', { count: 0, n: 0 }),
    text('file', { count: 2, n: 2 }),
    text('both.a') + text('both.b'),
  ]
  expect(shown()).toEqual(['For <b>', 'nowhere.at.all', 'هیچ یا یک', '2 فایل', 'الفب'])
  setLanguage('en')
  expect(shown()).toEqual(['For <b>', 'nowhere.at.all', '0 files', '2 files', 'AB'])
})
