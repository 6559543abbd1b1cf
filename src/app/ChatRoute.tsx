import { CareGroupPage } from '#chat/pane/CareGroupPage.tsx'
import { ChatPage } from '#chat/pane/ChatPage.tsx'
import { type ChatSlots, ChatSlotsContext } from '#chat/window/slots.ts'
import { lazyPart } from '#ui/screen/lazy-part.ts'

const chatSlots: ChatSlots = {
  GroupMediaPanel: lazyPart(
    () => import('#calls/conference/group/GroupMediaPanel.tsx').then((m) => m.GroupMediaPanel),
    ({ onClose }) => ({ isOpen: true, close: onClose }),
  ),
  CareHandoverBar: lazyPart(() =>
    import('#lumeth/handover/CareHandoverBar.tsx').then((m) => m.CareHandoverBar),
  ),
}

export function ChatRoute() {
  return (
    <ChatSlotsContext value={chatSlots}>
      <ChatPage />
    </ChatSlotsContext>
  )
}

export function CareGroupRoute() {
  return (
    <ChatSlotsContext value={chatSlots}>
      <CareGroupPage />
    </ChatSlotsContext>
  )
}
