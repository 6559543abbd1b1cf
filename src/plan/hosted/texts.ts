import { addTexts } from '#core/language/language.ts'
import en from '#i18n/plan/hosted.en.ts'
import fa from '#i18n/plan/hosted.fa.ts'
import '#live/texts.ts'
import '../texts.ts'

addTexts('plan', { en, fa })
