export { AssistantChatPage } from './pane/AssistantChatPage.tsx'
export { ChatPage } from './pane/ChatPage.tsx'
/** @public */
export { RoomMemberProfileSheet } from './people/RoomMemberProfileSheet.tsx'
