import { useTranslation } from 'react-i18next'
import { addTexts } from '#core/language/language.ts'
import en from '#i18n/chat/conference.en.ts'
import fa from '#i18n/chat/conference.fa.ts'
import { localizeDigits } from '#ui/time/format.ts'

addTexts('chat', { en, fa })

export function useConferenceTexts() {
  const { t, i18n } = useTranslation('chat')
  const { t: common } = useTranslation()
  const digits = (value: number | string) => localizeDigits(value, i18n.language)
  return { t, common, digits, counted: (count: number) => ({ count, num: digits(count) }) }
}
