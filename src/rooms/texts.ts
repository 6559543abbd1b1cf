import { addTexts } from '#core/language/language.ts'
import en from '#i18n/rooms/rooms.en.ts'
import fa from '#i18n/rooms/rooms.fa.ts'

addTexts('rooms', { en, fa })
