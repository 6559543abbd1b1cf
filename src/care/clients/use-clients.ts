import { type UseQueryResult, useQuery } from '@tanstack/react-query'
import { useEffect, useMemo, useState } from 'react'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { matchesNameQuery } from '#lib/name-match.ts'
import type { LoadState } from '#ui/screen/use-loader.ts'
import { useLatest } from '#ui/use-latest.ts'
import { activeRead, clientsRead, endedRead, threadsRead } from '../assistant/reads.ts'
import type { ClientDetails } from './activity.ts'
import { discardFormerDrafts } from './clients.ts'
import { loadAllClientDetails } from './details.ts'
import {
  type ClientSortOrder,
  chatTimes,
  connectionTimes,
  formerClients,
  sortClients,
} from './order.ts'

type DetailsById = ReadonlyMap<string, ClientDetails>

const NONE: never[] = []

const NO_DETAILS: DetailsById = new Map()

/** Whoever comes back from a client finds the list as they left it, not in another order at first. */
const last = { details: NO_DETAILS, orderedBy: NO_DETAILS }
onSignOut('stores', () => {
  last.details = NO_DETAILS
  last.orderedBy = NO_DETAILS
})

/** Read anew with every showing; what the last one brought stands meanwhile. */
const NOW = { staleTime: 0, retry: false, refetchOnWindowFocus: false } as const

function stateOf<Data>({
  data,
  isError,
  isFetching,
  error,
}: UseQueryResult<Data>): LoadState<Data> {
  const hasFailed = isError && !isFetching
  if (data !== undefined) return { status: 'ready', data, stale: hasFailed }
  return hasFailed ? { status: 'error', failure: error } : { status: 'loading' }
}

/** Sending for the details and reading them would compete with the rows, and with the first search. */
function afterDrawing(work: () => void): void {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(work, { timeout: 500 })
  else setTimeout(work)
}

/** The client list as it is searched and ordered. A read that fails leaves what the last one brought. */
export function useClients(query: string, order: ClientSortOrder) {
  const list = useQuery({ ...clientsRead, ...NOW })
  const threadsList = useQuery({ ...threadsRead, ...NOW })
  const activeList = useQuery({ ...activeRead, ...NOW })
  const endedList = useQuery({ ...endedRead, ...NOW })
  const clients = list.data ?? NONE
  const threads = threadsList.data ?? NONE
  const active = activeList.data ?? NONE
  const ended = endedList.data ?? NONE

  const [details, setDetails] = useState(last.details)
  // Captions come one by one, their order only with the last: rows must not keep moving under a finger.
  const [orderedBy, setOrderedBy] = useState(last.orderedBy)

  const sorted = useMemo(() => {
    const recordedAt = new Map([...orderedBy].map(([id, { latest }]) => [id, latest?.at ?? null]))
    const index = { recordedAt, chatAt: chatTimes(threads), connectedAt: connectionTimes(active) }
    return sortClients(clients, order, index)
  }, [clients, order, orderedBy, threads, active])

  const shown = useMemo(
    () => sorted.filter(({ displayName }) => matchesNameQuery(query, displayName)),
    [sorted, query],
  )

  const former = useMemo(
    () =>
      formerClients(ended, clients).filter(({ childDisplayName }) =>
        matchesNameQuery(query, childDisplayName ?? ''),
      ),
    [ended, clients, query],
  )

  const { isFetching, isSuccess, dataUpdatedAt } = list
  // What the last showing left may lack a new client, about whom something is written already.
  const isCurrent = isSuccess && !isFetching
  useEffect(() => {
    if (isCurrent) discardFormerDrafts(clients)
  }, [isCurrent, clients])

  const latest = useLatest({ shown, details })
  // biome-ignore lint/correctness/useExhaustiveDependencies: equal lists are one, but each read asks for new details.
  useEffect(() => {
    if (clients.length === 0 || isFetching) return
    let isNewest = true
    const isSamePerson = samePersonCheck()
    const isWanted = () => isNewest && isSamePerson()
    const ids = new Set(clients.map(({ id }) => id))
    const known = new Map([...latest.current.details].filter(([id]) => ids.has(id)))
    afterDrawing(async () => {
      await loadAllClientDetails(clients, {
        shown: () => latest.current.shown,
        isWanted,
        onDetails(id, read) {
          last.details = new Map(known.set(id, read))
          setDetails(last.details)
        },
      })
      if (!isWanted()) return
      last.orderedBy = known
      setOrderedBy(known)
    })
    return () => {
      isNewest = false
    }
  }, [clients, isFetching, dataUpdatedAt, latest])

  return {
    state: stateOf(list),
    shown,
    details,
    former,
    retry() {
      for (const read of [list, threadsList, activeList, endedList]) void read.refetch()
    },
  }
}
