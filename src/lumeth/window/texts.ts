import { addTexts } from '#core/language/language.ts'
import en from '#i18n/lumeth/window.en.ts'
import fa from '#i18n/lumeth/window.fa.ts'
import '../texts.ts'
import '../handover/texts.ts'

addTexts('lumeth', { en, fa })
