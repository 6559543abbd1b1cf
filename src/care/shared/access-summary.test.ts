import i18next from 'i18next'
import { expect, test } from 'vitest'
import en from '#i18n/care/family.en.ts'
import fa from '#i18n/care/family.fa.ts'
import { DEFAULT_CARE_ACCESS } from '../api/records.ts'
import { careAccessSummary } from './access-summary.ts'

const texts = i18next.createInstance()
await texts.init({ resources: { en: { care: en }, fa: { care: fa } } })

const titles = new Map(Object.entries({ motor: 'Moving', talk: 'Talking', blank: '' }))

test.each([
  ['en', [], 'In every part of the growth path.'],
  ['en', ['talk', 'motor'], 'Only in these parts: Talking, Moving.'],
  ['en', ['talk', 'blank'], 'Only in 2 parts of the growth path.'],
  ['fa', ['talk', 'motor', 'unknown'], 'فقط در ۳ شاخه از مسیر رشد.'],
])('parts are named only when all of them can be: %s, %j', (language, branches, sentence) => {
  const t = texts.getFixedT(language, 'care')
  const access = { ...DEFAULT_CARE_ACCESS, branches }
  expect(careAccessSummary({ t, language }, access, titles).branches).toBe(sentence)
})
