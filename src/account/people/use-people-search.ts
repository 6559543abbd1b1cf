import { useCallback, useEffect, useMemo, useState } from 'react'
import { type PersonMatch, peopleDirectory } from '#realtime/people/people-directory.ts'
import { isSearchableQuery } from '#realtime/people/searchable-query.ts'

/** How long somebody has to stop typing: half a word is not searched for. */
const TYPING_PAUSE_MS = 300

interface Answer {
  query: string
  people: PersonMatch[]
  failed: boolean
}

const termOf = (query: string) => query.trim().replace(/^@+/, '')
const canSearch = (query: string) => isSearchableQuery(termOf(query))

/** Finds people while somebody types. Those in `excluded` are never among the results. */
export function usePeopleSearch(excluded: ReadonlySet<string>) {
  const [query, setQueryText] = useState('')
  const [answer, setAnswer] = useState<Answer | null>(null)
  const isSearchable = canSearch(query)

  const setQuery = useCallback((next: string) => {
    setQueryText(next)
    if (!canSearch(next)) setAnswer(null)
  }, [])

  useEffect(() => {
    if (!canSearch(query)) return undefined
    let isLatest = true
    const tell = (people: PersonMatch[], failed: boolean) => {
      if (isLatest) setAnswer({ query, people, failed })
    }
    const timer = setTimeout(() => {
      peopleDirectory.search(termOf(query)).then(
        (people) => tell(people, false),
        () => tell([], true),
      )
    }, TYPING_PAUSE_MS)
    return () => {
      isLatest = false
      clearTimeout(timer)
    }
  }, [query])

  const results = useMemo(
    () => (answer?.people ?? []).filter(({ uid }) => !excluded.has(uid)),
    [answer, excluded],
  )
  const isAnswered = answer?.query === query
  return {
    query,
    setQuery,
    /** The people of the last answer, until the next one comes. */
    results,
    isSearching: isSearchable && !isAnswered,
    searched: answer !== null,
    failed: isAnswered && answer.failed,
    reset: useCallback(() => setQuery(''), [setQuery]),
  }
}

export type PeopleSearch = ReturnType<typeof usePeopleSearch>
