import { addTexts } from '#core/language/language.ts'
import en from '#i18n/common/new-chat.en.ts'
import fa from '#i18n/common/new-chat.fa.ts'
import { NewChatDialog } from './NewChatDialog.tsx'
import { useCreateChat } from './use-create-chat.ts'

addTexts('common', { en, fa })

/** The dialog with what it sets in motion; fetched once the conversations stand. */
export function NewChat() {
  return <NewChatDialog onCreateChat={useCreateChat()} />
}
