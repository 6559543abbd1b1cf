import { create } from 'zustand'
import type { Clock } from '#core/page/clock.ts'
import type { MessageMatch, SearchReply } from '#realtime/conversations/conversations-client.ts'

const PAUSE_MS = 350

interface SearchResult {
  /** The newest first. */
  matches: MessageMatch[]
  /** Where older ones begin, if there are any. */
  nextBeforeSeq: number | null
  /** What was searched for. */
  q: string
}

interface SearchState {
  query: string
  result: SearchResult | null
  isSearching: boolean
  hasFailed: boolean
  isLoadingOlder: boolean
}

const NOTHING = { result: null, isSearching: false, hasFailed: false }

/** Searches one conversation while somebody types. Answers to what was typed before are dropped. */
export function createMessageSearch(
  ask: (q: string, beforeSeq?: number) => Promise<SearchReply>,
  clock: Clock,
) {
  const useSearch = create<SearchState>()(() => ({ query: '', isLoadingOlder: false, ...NOTHING }))
  const { getState, setState } = useSearch
  let run = 0
  let timer: unknown

  async function search(q: string): Promise<void> {
    const ownRun = ++run
    setState({ isSearching: true, hasFailed: false })
    const reply = await ask(q).catch(() => null)
    if (run !== ownRun) return
    const { matches = [], nextBeforeSeq = null } = reply ?? {}
    const result = { matches, nextBeforeSeq, q }
    setState({ result, hasFailed: reply === null, isSearching: false })
  }

  function stop(): void {
    run++
    clock.clearTimeout(timer)
  }

  return {
    useSearch,
    stop,

    type(query: string): void {
      setState({ query })
      clock.clearTimeout(timer)
      const q = query.trim()
      if (q) {
        timer = clock.setTimeout(() => void search(q), PAUSE_MS)
      } else {
        stop()
        setState(NOTHING)
      }
    },

    /** Searches at once, without waiting for a pause in the typing. */
    searchAgain(): void {
      clock.clearTimeout(timer)
      const q = getState().query.trim()
      if (q) void search(q)
    },

    async loadOlder(): Promise<void> {
      const { result, isLoadingOlder } = getState()
      if (!result || result.nextBeforeSeq === null || isLoadingOlder) return
      const ownRun = run
      setState({ isLoadingOlder: true })
      const reply = await ask(result.q, result.nextBeforeSeq).catch(() => null)
      setState({ isLoadingOlder: false })
      if (!reply || run !== ownRun) return
      const matches = [...result.matches, ...reply.matches]
      setState({ result: { ...result, matches, nextBeforeSeq: reply.nextBeforeSeq } })
    },
  }
}
