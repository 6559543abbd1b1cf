import { addTexts } from '#core/language/language.ts'
import careEn from '#i18n/care/journey.en.ts'
import careFa from '#i18n/care/journey.fa.ts'
import choicesEn from '#i18n/journey/choices.en.ts'
import choicesFa from '#i18n/journey/choices.fa.ts'
import factsheetEn from '#i18n/journey/factsheet.en.ts'
import factsheetFa from '#i18n/journey/factsheet.fa.ts'
import medicationEn from '#i18n/journey/medication.en.ts'
import medicationFa from '#i18n/journey/medication.fa.ts'
import profileEn from '#i18n/journey/profile.en.ts'
import profileFa from '#i18n/journey/profile.fa.ts'
import setupEn from '#i18n/journey/setup.en.ts'
import setupFa from '#i18n/journey/setup.fa.ts'
import lumethEn from '#i18n/lumeth/journey.en.ts'
import lumethFa from '#i18n/lumeth/journey.fa.ts'
import skillsEn from '#i18n/skills/journey.en.ts'
import skillsFa from '#i18n/skills/journey.fa.ts'

addTexts('journey', { en: choicesEn, fa: choicesFa })
addTexts('journey', { en: factsheetEn, fa: factsheetFa })
addTexts('journey', { en: medicationEn, fa: medicationFa })
addTexts('journey', { en: profileEn, fa: profileFa })
addTexts('journey', { en: setupEn, fa: setupFa })
addTexts('care', { en: careEn, fa: careFa })
addTexts('lumeth', { en: lumethEn, fa: lumethFa })
addTexts('skills', { en: skillsEn, fa: skillsFa })
