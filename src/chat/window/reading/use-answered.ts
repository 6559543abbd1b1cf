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
 * the quoted message comes while somebody reads: a row without one gets it only out of view. While the
 * list moves it would stick for all of them at once: then one row gets its strip, the next to be seen.
 */
export function useAnswered(
  messages: readonly ChatMessage[],
  virtualizer: ListVirtualizer,
  bringsOlder: boolean,
) {
  const find = useMemo(() => finderIn(messages), [messages])
  const wereWithoutStrip = useRef<ReadonlySet<string>>(new Set())
  const withoutStrip = new Set<string>()
  useLayoutEffect(() => {
    wereWithoutStrip.current = withoutStrip
  })

  const { range, isScrolling } = virtualizer
  const isLacking = (message: ChatMessage | undefined) =>
    message?.replyTo && wereWithoutStrip.current.has(message._id) && find(message.replyTo)
  // The neighbours of what is in view may be there before the next frame.
  const above = (range?.startIndex ?? 0) - 1
  const below = (range?.endIndex ?? messages.length) + 1
  const rowsAbove = virtualizer.getVirtualItems().filter(({ index }) => index < above)
  const next = bringsOlder
    ? undefined
    : rowsAbove.reverse().find(({ index }) => isLacking(messages[index]))

  return ({ _id, replyTo }: ChatMessage, index: number): ChatMessage | undefined => {
    if (!replyTo) return undefined
    const mayGetStrip = isScrolling ? index === next?.index : index < above || index > below
    const isKept = wereWithoutStrip.current.has(_id) && !mayGetStrip
    const answered = isKept ? undefined : find(replyTo)
    if (!answered) withoutStrip.add(_id)
    return answered
  }
}
