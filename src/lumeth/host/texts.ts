/*
 * Adds the English and Persian host texts to 'lumeth' on import.
 */
import { addTexts } from '#core/language/language.ts'
import en from '#i18n/lumeth/host.en.ts'
import fa from '#i18n/lumeth/host.fa.ts'
import '../texts.ts'

addTexts('lumeth', { en, fa })
