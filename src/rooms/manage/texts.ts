/*
 * Adds the `manage` texts to `rooms` on import, after `../texts.ts` has run.
 */
import { addTexts } from '#core/language/language.ts'
import en from '#i18n/rooms/manage.en.ts'
import fa from '#i18n/rooms/manage.fa.ts'
import '../texts.ts'

addTexts('rooms', { en, fa })
