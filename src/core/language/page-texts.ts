// The common texts that no visitor meets. They come with what shows the first page behind the sign-in.
import authEn from '#i18n/auth/pages.en.ts'
import authFa from '#i18n/auth/pages.fa.ts'
import commonEn from '#i18n/common/pages.en.ts'
import commonFa from '#i18n/common/pages.fa.ts'
import { addTexts } from './language.ts'

addTexts('common', { en: commonEn, fa: commonFa })
addTexts('auth', { en: authEn, fa: authFa })
