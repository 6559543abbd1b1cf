import { addTexts } from '#core/language/language.ts'
import en from '#i18n/rooms/landing.en.ts'
import fa from '#i18n/rooms/landing.fa.ts'

addTexts('rooms', { en, fa })
