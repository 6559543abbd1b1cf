import { type RefObject, useCallback, useState } from 'react'
import type { JumpToMatch, SearchMatchPlace } from '../chat-window-props.ts'
import type { MessageListHandle } from './VirtualMessages.tsx'

interface SearchMatches {
  matches: readonly SearchMatchPlace[]
  index: number
}

/** Leads from one match of a search to the next, older or newer. */
export function useSearchJumps(list: RefObject<MessageListHandle | null>) {
  const [search, setSearch] = useState<SearchMatches | null>(null)

  const jumpToMatch: JumpToMatch = useCallback(
    (_serverSeq, messageId, matches) => {
      const index = matches?.findIndex((match) => match.messageId === messageId) ?? 0
      setSearch(matches?.length ? { matches, index: Math.max(index, 0) } : null)
      void list.current?.jumpToMessage(messageId)
    },
    [list],
  )

  /** The newest match comes first. */
  function step(by: 1 | -1): void {
    const match = search?.matches[search.index + by]
    if (!search || !match) return
    setSearch({ ...search, index: search.index + by })
    void list.current?.jumpToMessage(match.messageId)
  }

  function close(): void {
    setSearch(null)
    list.current?.clearHighlight()
  }

  return { search, jumpToMatch, step, close }
}
