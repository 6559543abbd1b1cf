/*
 * Puts the list and the routed page side by side and lets the path decide which of them a narrow
 * screen shows. Both stay mounted and CSS hides one, so the list is not built anew on the way back
 * from a chat.
 */
import { Outlet, useLocation } from 'react-router'
import { ChatSidebar } from './ChatSidebar.tsx'
import { useConversationRouteSync } from './use-conversation-route-sync.ts'

/**
 * The closing slash counts: /chat/42 is a detail, while /chat alone leaves the list showing.
 */
const DETAIL_PATH = /^\/(?:chat|room|call)\//

/** The chat area: the conversations beside the open one; on narrow screens one of the two. */
export function ChatLayoutPage() {
  const { pathname } = useLocation()
  useConversationRouteSync()
  const isDetail = DETAIL_PATH.test(pathname)
  return (
    <main className="flex h-screen max-h-full min-h-0 flex-1">
      <div
        className={`w-full flex-none border-hairline wide:block wide:w-[396px] wide:border-e ${isDetail ? 'hidden' : ''}`}
      >
        <ChatSidebar />
      </div>
      <div
        className={`min-w-0 flex-1 flex-col overflow-hidden wide:flex ${isDetail ? 'flex' : 'hidden'}`}
      >
        <Outlet />
      </div>
    </main>
  )
}
