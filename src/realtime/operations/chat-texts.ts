import type { TFunction } from 'i18next'
import { addTexts, currentLanguage, textsIn } from '#core/language/language.ts'
import en from '#i18n/chat/realtime.en.ts'
import fa from '#i18n/chat/realtime.fa.ts'

addTexts('chat', { en, fa })

/** The chat's texts in the language of this moment. */
export function chatTexts(): TFunction<'chat'> {
  return textsIn(currentLanguage(), 'chat')
}
