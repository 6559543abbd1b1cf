import { addTexts } from '#core/language/language.ts'
import en from '#i18n/connections/centres.en.ts'
import fa from '#i18n/connections/centres.fa.ts'

addTexts('connections', { en, fa })
