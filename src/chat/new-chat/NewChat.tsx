import { NewChatDialog } from './NewChatDialog.tsx'
import { useCreateChat } from './use-create-chat.ts'

/** The dialog with what it sets in motion; fetched once the conversations stand. */
export function NewChat() {
  return <NewChatDialog onCreateChat={useCreateChat()} />
}
