import i18next from 'i18next'
import { useEffect } from 'react'
import { shellNavigate } from '#core/navigation/shell-navigation.ts'
import { systemClock } from '#core/page/clock.ts'
import { holdPageWhile } from '#core/page/hold-while.ts'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { useAccessToken, useAuthStore } from '#core/session/page-session.ts'
import { chatTexts } from '#realtime/operations/chat-texts.ts'
import { ChatV2Api } from '#realtime/operations/chat-v2-api.ts'
import { chatV2Socket } from '#realtime/sockets/page-sockets.ts'
import { toast } from '#ui/toast.ts'
import { changeComment, unsentIn } from '../composer/unsent-messages.ts'
import { type CommentThread, createCommentThread } from './comment-thread.ts'

/** The threads, by message. A comment that is still on its way outlasts its panel, and its chat. */
const threads = new Map<string, CommentThread>()
/** Where the panel of a message was last open. */
const panelPaths = new Map<string, string>()

onSignOut('stores', () => {
  for (const thread of threads.values()) thread.rest()
})
onSignOut('words', () => {
  for (const thread of threads.values()) thread.forget()
  threads.clear()
  panelPaths.clear()
})

function threadOf(conversationId: string, messageId: string): CommentThread {
  const known = threads.get(messageId)
  if (known) return known
  const thread = createCommentThread(
    { conversationId, messageId },
    {
      api: ChatV2Api,
      onSocketState: chatV2Socket.onStateChange,
      clock: systemClock,
      random: Math.random,
      ownUserId: () => useAuthStore.getState().userId,
      giveBack(text, isOpen) {
        const goBack = () => shellNavigate(panelPaths.get(messageId) ?? '/')
        const action = { label: i18next.t('actions.open'), onClick: goBack }
        toast.error(chatTexts()('comments.notSent'), isOpen ? undefined : { action })
        if (unsentIn(conversationId).comments.get(messageId)?.trim()) return false
        changeComment(conversationId, messageId, text)
        return true
      },
    },
  )
  holdPageWhile(thread.useThread, ({ pending }) => pending.length > 0)
  threads.set(messageId, thread)
  return thread
}

/** Takes the comments out of a conversation that were not sent while others were being written in their place. */
export const takeFailedComments = (conversationId: string): string[] =>
  [...threads.values()]
    .filter((thread) => thread.conversationId === conversationId)
    .flatMap((thread) => thread.takeFailed())

/** The comments below a message, kept current while they are open. */
export function useCommentThread(
  open: boolean,
  conversationId: string,
  messageId: string,
): CommentThread {
  const thread = threadOf(conversationId, messageId)
  // A new token is no reason to begin anew.
  const isSignedIn = useAccessToken() !== null
  const isFollowed = open && conversationId !== '' && messageId !== '' && isSignedIn
  useEffect(() => {
    if (isFollowed) {
      panelPaths.set(messageId, location.pathname + location.search)
      return thread.open()
    }
    console.debug('[Comments] Skipping fetch: panel closed or no target')
    return undefined
  }, [isFollowed, thread, messageId])
  return thread
}
