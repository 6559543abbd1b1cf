import { useEffect } from 'react'
import { queryClient } from '#core/cache/query-client.ts'
import { noteAbandonedCall, takeAbandonedCall } from '#core/live/call-of-device.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { sessionLock } from '#core/live/session-lock.ts'
import { systemClock } from '#core/page/clock.ts'
import { createNextChance } from '#core/page/next-chance.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import {
  displaceSession,
  endOtherSessionsHere,
  hasConflictingSession,
  registerSessionEnd,
} from '#live/session/owner.ts'
import { fetchRelay, sfuClient } from '#live/sfu/page-sfu.ts'
import { readMuteState } from '#realtime/chat/mute-state.ts'
import { conversationSettingsApi } from '#realtime/conversations/conversations-client.ts'
import { serviceClock } from '#realtime/messages/page-messages.ts'
import { ChatV2Api } from '#realtime/operations/chat-v2-api.ts'
import { newClientMessageId } from '#realtime/operations/client-message-id.ts'
import { conversationSocket, notificationsSocket } from '#realtime/sockets/page-sockets.ts'
import { toast } from '#ui/toast.ts'
import { invalidateActiveCall } from '../active-call.ts'
import { callTexts } from '../call-texts.ts'
import {
  acceptCall,
  fetchPendingCall,
  inviteCall,
  readActiveCall,
  waysOut,
} from '../calls-client.ts'
import { isUnanswered } from '../records.ts'
import { startRingtone, stopRingtone } from './ringtone.ts'
import { createCallSignalling } from './signalling.ts'

const ELSEWHERE_NOTE_MS = 6000

function onWake(listener: () => void): () => void {
  const events = new AbortController()
  const { signal } = events
  const ifVisible = () => document.visibilityState === 'visible' && listener()
  document.addEventListener('visibilitychange', ifVisible, { signal })
  for (const name of ['focus', 'online', 'pageshow']) addEventListener(name, ifVisible, { signal })
  return () => events.abort()
}

export const calls = createCallSignalling({
  clock: systemClock,
  serviceNow: serviceClock.now,
  store: useCallStore,
  userId: () => useAuthStore.getState().userId,
  socket: notificationsSocket,
  roomSocket: conversationSocket,
  onWake,
  client: { inviteCall, acceptCall, fetchPendingCall, readActiveCall },
  waysOut,
  nextChance: createNextChance,
  chat: {
    newMessageId: newClientMessageId,
    append: ChatV2Api.append,
    editMessage: ChatV2Api.editMessage,
    isMuted: async (id) =>
      (await readMuteState(id, queryClient, conversationSettingsApi.getMute))?.muted === true,
  },
  startRingtone,
  stopRingtone,
  invalidateActiveCall,
  setRelay: (turn) => sfuClient.setIceServers([turn]),
  fetchRelay,
  isInSession: hasConflictingSession,
  endOtherSessions(callId) {
    void endOtherSessionsHere()
    return sessionLock.clear(callId)
  },
  makeWay: displaceSession,
  say: {
    answeredElsewhere: (callId) =>
      toast(callTexts()('incoming.answeredElsewhere'), {
        id: `call-elsewhere-${callId}`,
        duration: ELSEWHERE_NOTE_MS,
      }),
    isOver: () => toast(callTexts()('session.endedTitle')),
    connectionProblem: () => toast.error(callTexts()('session.errors.connectionProblem')),
    notPlaced: (reason) => toast.error(callTexts()('session.failed'), { description: reason }),
  },
})

registerSessionEnd('call', calls.tellOfEnd)

// Hung up while the person is still known here: the other side would ring on, or wait. A tab that
// follows another one's sign-out has no such stage as "device".
const hangUp = () => void calls.hangUp({ withSummary: false })
onSignOut('device', hangUp)
onSignOut('sockets', hangUp)

// A page that has closed could not stop what it rings. From an answered call it is missed by the others, and
// may be back at once.
globalThis.addEventListener?.('pagehide', () => {
  const { activeSession } = useCallStore.getState()
  if (activeSession && isUnanswered(activeSession)) hangUp()
  const abandoned = calls.abandonPlacing()
  if (abandoned) noteAbandonedCall(abandoned)
})

/** Listens for the calls of whoever is signed in. */
export function useCallSignaling(): void {
  const userId = useAuthStore((auth) => (auth.isAuthenticated ? auth.userId : null))
  useEffect(() => {
    if (!userId) return
    const abandoned = takeAbandonedCall()
    if (abandoned) calls.cancelAbandoned(abandoned)
    return calls.start()
  }, [userId])
}

export function useCallActions(): Pick<typeof calls, 'accept' | 'decline' | 'cancelOutgoing'> {
  return calls
}
