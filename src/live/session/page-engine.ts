import { applyRoomSettingsToLists } from '#core/cache/conversation-lists.ts'
import { queryClient } from '#core/cache/query-client.ts'
import { queryKeys } from '#core/cache/query-keys.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { whenInSight } from '#core/lock/in-sight.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { session, useAuthStore } from '#core/session/page-session.ts'
import { openConversation } from '#realtime/chat/open-conversations.ts'
import {
  ConversationService,
  conversationSocket,
  useChatConnectionStore,
} from '#realtime/sockets/page-sockets.ts'
import { socketLogger } from '#realtime/sockets/socket-log.ts'
import { toast } from '#ui/toast.ts'
import { mediaStreamManager } from '../capture/manager.ts'
import { showScreenShareFailure, startScreenCapture } from '../capture/screen.ts'
import { useConferenceStore } from '../conference-store.ts'
import { userProfileService } from '../profiles.ts'
import { sfuClient } from '../sfu/page-sfu.ts'
import { createEngine } from './engine.ts'
import { endOtherSessionsHere } from './owner.ts'
import { pageSoundParts } from './page-sound.ts'

export const engine = createEngine({
  socket: conversationSocket,
  connection: useChatConnectionStore,
  store: useConferenceStore,
  sfu: sfuClient,
  capture: mediaStreamManager,
  profiles: userProfileService,
  log: socketLogger,
  signedIn: () => ({ userId: useAuthStore.getState().userId, token: session.currentAccessToken() }),
  fetchRoles: (conversationId) =>
    ConversationService.fetchConversationInfo(session.currentAccessToken() ?? '', conversationId),
  patchLists(conversationId, settings) {
    applyRoomSettingsToLists(queryClient, conversationId, settings)
    void queryClient.invalidateQueries({ queryKey: queryKeys.rooms.lists() })
  },
  say: (kind, text, id) => (kind === 'info' ? toast : toast[kind])(text, id ? { id } : undefined),
  inCallContext: () =>
    useCallStore.getState().activeSession !== null || location.pathname.startsWith('/call/'),
  whenInSight,
  startScreenCapture,
  showScreenShareFailure,
  ...pageSoundParts,
  holdPage,
  openConversation,
})

// The session ends while the socket can still tell the room; not every sign-out has that first stage.
onSignOut('device', engine.leave)
onSignOut('sockets', engine.leave)

globalThis.addEventListener?.('pagehide', ({ persisted }) => {
  // A page that is kept for the way back must not return with the screen of a session that is gone.
  if (persisted && engine.isRunning()) void endOtherSessionsHere()
  engine.leave()
})
