import { addTexts } from '#core/language/language.ts'
import growthEn from '#i18n/skills/growth.en.ts'
import growthFa from '#i18n/skills/growth.fa.ts'
import journeyEn from '#i18n/skills/journey.en.ts'
import journeyFa from '#i18n/skills/journey.fa.ts'

addTexts('skills', { en: growthEn, fa: growthFa })
addTexts('skills', { en: journeyEn, fa: journeyFa })
