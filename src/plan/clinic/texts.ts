/*
 * Registers the English and Persian texts under `clinic` when it is imported.
 */
import { addTexts } from '#core/language/language.ts'
import en from '#i18n/clinic/clinic.en.ts'
import fa from '#i18n/clinic/clinic.fa.ts'

addTexts('clinic', { en, fa })
