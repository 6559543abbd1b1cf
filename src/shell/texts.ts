import { addTexts } from '#core/language/language.ts'
import en from '#i18n/chat/chat.en.ts'
import fa from '#i18n/chat/chat.fa.ts'

// The bars speak of the assistant's chat, wherever somebody is.
addTexts('chat', { en, fa })
