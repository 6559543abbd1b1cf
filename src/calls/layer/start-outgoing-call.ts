import type { NavigateFunction } from 'react-router'
import type { CallRequest } from '#core/live/call-slot.ts'
import { useCallStore } from '#core/live/call-store.ts'
import { useAuthStore } from '#core/session/page-session.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { askToEndOtherSessions } from '#live/session/owner.ts'
import { calls } from '../signalling/page-calls.ts'

export const chatPathOf = (conversationId: string | undefined) =>
  conversationId ? `/chat/${conversationId}` : '/'

/** Answers whether the call is on screen; says itself why it is not. */
export async function startOutgoingCall({
  navigate,
  ...request
}: CallRequest & { navigate: NavigateFunction }): Promise<boolean> {
  const { activeSession, setSessionView } = useCallStore.getState()
  if (activeSession?.call.conversationId === request.conversationId) {
    setSessionView('full')
    return true
  }
  const { userId, user } = useAuthStore.getState()
  const isSamePerson = samePersonCheck()
  if (!userId || !(await askToEndOtherSessions()) || !isSamePerson()) return false
  const call = await calls.place({ ...request, callerId: userId, callerName: user?.name ?? '' })
  if (!call) return false
  // In the conversation's own chat the page stays, or Back would need a second press.
  const spellings = [request.conversationId, encodeURIComponent(request.conversationId)]
  if (!spellings.map(chatPathOf).includes(location.pathname)) {
    void navigate(`/call/${request.conversationId}`, { state: { call, role: 'caller' } })
  }
  return true
}
