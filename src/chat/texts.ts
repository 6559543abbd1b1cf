import { addTexts } from '#core/language/language.ts'
import callsEn from '#i18n/calls/timeline.en.ts'
import callsFa from '#i18n/calls/timeline.fa.ts'
import en from '#i18n/chat/chat.en.ts'
import fa from '#i18n/chat/chat.fa.ts'
import familyEn from '#i18n/family/invitations.en.ts'
import familyFa from '#i18n/family/invitations.fa.ts'

addTexts('chat', { en, fa })
addTexts('calls', { en: callsEn, fa: callsFa })
addTexts('family', { en: familyEn, fa: familyFa })
