export { ChatLayoutPage } from './list/ChatLayoutPage.tsx'
export { AssistantChatPage } from './pane/AssistantChatPage.tsx'
export { ChatPage } from './pane/ChatPage.tsx'
