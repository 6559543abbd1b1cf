/*
 * Adds the English and Persian income texts to 'lumeth' on import.
 */
import { addTexts } from '#core/language/language.ts'
import en from '#i18n/lumeth/income.en.ts'
import fa from '#i18n/lumeth/income.fa.ts'
import '../texts.ts'

addTexts('lumeth', { en, fa })
