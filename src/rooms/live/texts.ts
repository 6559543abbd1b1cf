import { addTexts } from '#core/language/language.ts'
import en from '#i18n/rooms/stage.en.ts'
import fa from '#i18n/rooms/stage.fa.ts'
import '../texts.ts'

addTexts('rooms', { en, fa })
