import { addTexts, currentLanguage, textsIn } from '#core/language/language.ts'
import en from '#i18n/calls/live.en.ts'
import fa from '#i18n/calls/live.fa.ts'

addTexts('calls', { en, fa })

/** What the engine says, in the language of this moment. */
export const liveTexts = () => textsIn(currentLanguage(), 'calls')
