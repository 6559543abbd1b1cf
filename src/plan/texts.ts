/*
 * Registers both languages' planner texts under `plan` when imported.
 */
import { addTexts } from '#core/language/language.ts'
import en from '#i18n/plan/planner.en.ts'
import fa from '#i18n/plan/planner.fa.ts'

addTexts('plan', { en, fa })
