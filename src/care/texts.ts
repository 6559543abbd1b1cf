import { addTexts } from '#core/language/language.ts'
import familyEn from '#i18n/care/family.en.ts'
import familyFa from '#i18n/care/family.fa.ts'
import journeyEn from '#i18n/care/journey.en.ts'
import journeyFa from '#i18n/care/journey.fa.ts'

addTexts('care', { en: familyEn, fa: familyFa })
addTexts('care', { en: journeyEn, fa: journeyFa })
