import { useEffect, useState } from 'react'
import { systemClock } from '#core/page/clock.ts'
import { holdPage } from '#core/page/hold-page.ts'
import { useAccessToken, useAuthStore } from '#core/session/page-session.ts'
import { ChatV2Api } from '#realtime/operations/chat-v2-api.ts'
import { chatV2Socket } from '#realtime/sockets/page-sockets.ts'
import { type CommentThread, createCommentThread } from './comment-thread.ts'

const parts = {
  api: ChatV2Api,
  onSocketState: chatV2Socket.onStateChange,
  clock: systemClock,
  random: Math.random,
  ownUserId: () => useAuthStore.getState().userId,
}

/** The comments below a message, kept current while they are open. */
export function useCommentThread(
  open: boolean,
  conversationId: string,
  messageId: string,
): CommentThread {
  // A comment that is still on its way is there again when its thread is opened again.
  const [threads] = useState(() => new Map<string, CommentThread>())
  const thread = threads.get(messageId) ?? createCommentThread({ conversationId, messageId }, parts)
  threads.set(messageId, thread)

  // A new token is no reason to begin anew.
  const isSignedIn = useAccessToken() !== null
  const isFollowed = open && conversationId !== '' && messageId !== '' && isSignedIn
  useEffect(() => {
    if (isFollowed) return thread.open()
    console.debug('[Comments] Skipping fetch: panel closed or no target')
    return undefined
  }, [isFollowed, thread])

  const isOnItsWay = thread.useThread(({ pending }) => pending.length > 0)
  useEffect(() => (isOnItsWay ? holdPage() : undefined), [isOnItsWay])
  return thread
}
