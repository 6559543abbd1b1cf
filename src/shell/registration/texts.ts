import { addTexts } from '#core/language/language.ts'
import en from '#i18n/auth/registration.en.ts'
import fa from '#i18n/auth/registration.fa.ts'

addTexts('auth', { en, fa })
