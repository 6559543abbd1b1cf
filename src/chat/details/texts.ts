import { addTexts } from '#core/language/language.ts'
import chatEn from '#i18n/chat/details.en.ts'
import chatFa from '#i18n/chat/details.fa.ts'
import en from '#i18n/details/details.en.ts'
import fa from '#i18n/details/details.fa.ts'

addTexts('details', { en, fa })
addTexts('chat', { en: chatEn, fa: chatFa })
