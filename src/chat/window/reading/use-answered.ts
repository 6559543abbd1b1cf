import { useLayoutEffect, useMemo, useRef } from 'react'
import type { ChatMessage } from '#core/records/message.ts'
import type { ListVirtualizer } from './use-end-of-list.ts'

/** Goes through all messages only once somebody asks for one. */
function finderIn(messages: readonly ChatMessage[]) {
  let byId: Map<string, ChatMessage> | undefined
  return (messageId: string) => {
    byId ??= new Map(messages.map((message) => [message._id, message]))
    return byId.get(messageId)
  }
}

/**
 * Tells each row that is drawn which message it quotes. A strip makes its row higher, and the page with
 * the quoted message comes while somebody reads: a row without one gets it only out of view.
 */
export function useAnswered(messages: readonly ChatMessage[], virtualizer: ListVirtualizer) {
  const find = useMemo(() => finderIn(messages), [messages])
  const wereWithoutStrip = useRef<ReadonlySet<string>>(new Set())
  const withoutStrip = new Set<string>()
  useLayoutEffect(() => {
    wereWithoutStrip.current = withoutStrip
  })

  return ({ _id, replyTo }: ChatMessage, index: number): ChatMessage | undefined => {
    if (!replyTo) return undefined
    const { range } = virtualizer
    // Its neighbours may be in view before the next frame.
    const isInView = range !== null && index >= range.startIndex - 1 && index <= range.endIndex + 1
    const answered = isInView && wereWithoutStrip.current.has(_id) ? undefined : find(replyTo)
    if (!answered) withoutStrip.add(_id)
    return answered
  }
}
