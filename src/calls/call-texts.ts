import { addTexts } from '#core/language/language.ts'
import en from '#i18n/calls/call.en.ts'
import fa from '#i18n/calls/call.fa.ts'

addTexts('calls', { en, fa })
