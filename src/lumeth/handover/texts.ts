/*
 * Adds the handover's English and Persian texts to `lumeth` when imported.
 */
import { addTexts } from '#core/language/language.ts'
import en from '#i18n/lumeth/bar.en.ts'
import fa from '#i18n/lumeth/bar.fa.ts'
import '../texts.ts'

addTexts('lumeth', { en, fa })
