import i18next from 'i18next'
import { useCallback, useEffect, useLayoutEffect, useRef, useState } from 'react'
import { queryClient } from '#core/cache/query-client.ts'
import type { ChatMessage } from '#core/records/message.ts'
import { conversationSettingsApi } from '#realtime/conversations/conversations-client.ts'
import { cachedMessagePages } from '#realtime/messages/message-cache.ts'
import { messageReads } from '#realtime/messages/page-messages.ts'
import { chatTexts } from '#realtime/operations/chat-texts.ts'
import { toast } from '#ui/toast.ts'
import type { JumpRequest } from '../chat-window-props.ts'
import { reachMessage } from './reach-message.ts'

interface Jump {
  messageId: string
  highlight: boolean
}

export interface JumpOptions {
  /** Marks the message, unless this is false. */
  highlight?: boolean
  /** With its place known, no message is too far back. */
  serverSeq?: number
  /** How the message begins, which finds its place. */
  text?: string
  /** Called when older messages have to be loaded first. */
  onLoading?: () => void
  /** Called when these could not be loaded; the reader was told. */
  onFailed?: () => void
}

interface JumpList {
  conversationId: string
  messages: readonly ChatMessage[]
  /** Before the list has come to rest at its end, nobody may take it elsewhere. */
  isSettled: boolean
  /** `onEnd` comes when the list is there, or was taken elsewhere on the way. */
  goToMessage(index: number, onEnd: () => void): void
  request: JumpRequest | null | undefined
}

/** Brings messages into view, however far back they are, and marks the one that was looked for. */
export function useJumps({ conversationId, messages, isSettled, goToMessage, request }: JumpList) {
  const [jump, setJump] = useState<Jump | null>(null)
  const [highlightedId, setHighlightedId] = useState<string | null>(null)
  const newestJump = useRef(0)

  const giveUpJump = useCallback(() => {
    newestJump.current += 1
  }, [])
  useEffect(() => giveUpJump, [giveUpJump])

  const jumpToMessage = useCallback(
    async (messageId: string, options: JumpOptions = {}) => {
      const { highlight = true, serverSeq, text, onLoading, onFailed } = options
      newestJump.current += 1
      const thisJump = newestJump.current
      const isWanted = () => thisJump === newestJump.current
      const history = {
        pages: () => cachedMessagePages(queryClient, conversationId) ?? [],
        loadOlder() {
          onLoading?.()
          return messageReads.loadOlder(conversationId)
        },
        search: (sought: string, beforeSeq: number | null) =>
          conversationSettingsApi.search(conversationId, sought, beforeSeq),
        isWanted,
      }
      try {
        const isReached = await reachMessage({ messageId, serverSeq, text }, history)
        if (!isWanted()) return
        if (isReached) setJump({ messageId, highlight })
        // It has been deleted for this person since, or has expired.
        else toast(chatTexts()('message.cannotShow'))
      } catch {
        if (!isWanted()) return
        toast.error(i18next.t('loadFailed.title'))
        onFailed?.()
      }
    },
    [conversationId],
  )

  const latestAim = useRef(0)
  // The list learns of a page a moment after the cache has it. Near the first message the next page
  // comes while the list is on its way: the message is then further down, and is aimed at again.
  useLayoutEffect(() => {
    const index = jump ? messages.findIndex(({ _id }) => _id === jump.messageId) : -1
    if (!jump || index < 0) return
    latestAim.current += 1
    const thisAim = latestAim.current
    goToMessage(index, () => {
      if (thisAim === latestAim.current) setJump((now) => (now === jump ? null : now))
    })
    if (jump.highlight) setHighlightedId(jump.messageId)
  }, [jump, messages, goToMessage])

  const followedNonce = useRef<number | null>(null)
  useEffect(() => {
    if (!request || !isSettled || request.nonce === followedNonce.current) return
    followedNonce.current = request.nonce
    void jumpToMessage(request.messageId, request)
  }, [request, isSettled, jumpToMessage])

  function endJump(): void {
    giveUpJump()
    setHighlightedId(null)
  }
  return { highlightedId, jumpToMessage, giveUpJump, endJump }
}
