import { useLayoutEffect, useMemo, useRef } from 'react'
import type { ChatMessage } from '#core/records/message.ts'
import type { ListVirtualizer } from './use-end-of-list.ts'

/** Finds messages by their id, and goes through all of them only once somebody asks for one. */
function finderIn(messages: readonly ChatMessage[]) {
  let byId: Map<string, ChatMessage> | undefined
  return (messageId: string) => {
    byId ??= new Map(messages.map((message) => [message._id, message]))
    return byId.get(messageId)
  }
}

/**
 * Tells each drawn row which message it quotes. The strip with that message makes the row higher, and
 * the page that holds it may come while somebody reads: a row without its strip gets it only out of
 * view. While the list moves, one row at a time gets its strip, the next to be seen: for all at once
 * the list would stick.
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
