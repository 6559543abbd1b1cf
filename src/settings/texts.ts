import { addTexts } from '#core/language/language.ts'
import legalEn from '#i18n/settings/legal.en.ts'
import legalFa from '#i18n/settings/legal.fa.ts'
import menuEn from '#i18n/settings/menu.en.ts'
import menuFa from '#i18n/settings/menu.fa.ts'
import pageEn from '#i18n/settings/page.en.ts'
import pageFa from '#i18n/settings/page.fa.ts'
import signOutEn from '#i18n/settings/sign-out.en.ts'
import signOutFa from '#i18n/settings/sign-out.fa.ts'

addTexts('settings', { en: pageEn, fa: pageFa })
addTexts('settings', { en: legalEn, fa: legalFa })
addTexts('settings', { en: menuEn, fa: menuFa })
addTexts('settings', { en: signOutEn, fa: signOutFa })
