import { addTexts } from '#core/language/language.ts'
import en from '#i18n/lumeth/common.en.ts'
import fa from '#i18n/lumeth/common.fa.ts'

addTexts('lumeth', { en, fa })
