import './texts.ts'
import { addTexts } from '#core/language/language.ts'
import en from '#i18n/care/practitioner.en.ts'
import fa from '#i18n/care/practitioner.fa.ts'

addTexts('care', { en, fa })
