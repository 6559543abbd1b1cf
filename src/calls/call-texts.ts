import { addTexts, currentLanguage, textsIn } from '#core/language/language.ts'
import en from '#i18n/calls/call.en.ts'
import fa from '#i18n/calls/call.fa.ts'

addTexts('calls', { en, fa })

/** The texts for what is said outside a screen, in the language of this moment. */
export const callTexts = () => textsIn(currentLanguage(), 'calls')
