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
  /** The match for which older messages are being loaded. */
  const [awaited, setAwaited] = useState<SearchMatchPlace | null>(null)
  const [hasFailed, setFailed] = useState(false)

  const goTo = useCallback(
    async ({ messageId, serverSeq }: SearchMatchPlace) => {
      const match = { messageId, serverSeq }
      setAwaited(null)
      setFailed(false)
      const onLoading = () => setAwaited(match)
      const onFailed = () => setFailed(true)
      await list.current?.jumpToMessage(messageId, { serverSeq, onLoading, onFailed })
      setAwaited((now) => (now === match ? null : now))
    },
    [list],
  )

  const jumpToMatch: JumpToMatch = useCallback(
    (serverSeq, messageId, matches) => {
      const index = matches?.findIndex((match) => match.messageId === messageId) ?? 0
      setSearch(matches?.length ? { matches, index: Math.max(index, 0) } : null)
      void goTo({ messageId, serverSeq })
    },
    [goTo],
  )

  /** Goes on to an older match (1) or a newer one (-1), or tries the same again (0). */
  function step(by: 1 | 0 | -1): void {
    const match = search?.matches[search.index + by]
    if (!search || !match) return
    setSearch({ ...search, index: search.index + by })
    void goTo(match)
  }

  function close(): void {
    setSearch(null)
    list.current?.endJump()
  }

  return { search, isLoading: awaited !== null, hasFailed, jumpToMatch, step, close }
}
