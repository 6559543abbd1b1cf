import { addTexts } from '#core/language/language.ts'
import en from '#i18n/common/upload.en.ts'
import fa from '#i18n/common/upload.fa.ts'

addTexts('common', { en, fa })
