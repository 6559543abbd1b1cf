/*
 * Adds practitioner texts to `skills` once `./texts.ts` has run.
 */
import './texts.ts'
import { addTexts } from '#core/language/language.ts'
import en from '#i18n/skills/practitioner.en.ts'
import fa from '#i18n/skills/practitioner.fa.ts'

addTexts('skills', { en, fa })
