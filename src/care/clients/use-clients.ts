import { useQuery } from '@tanstack/react-query'
import { useEffect, useMemo, useState } from 'react'
import { onSignOut } from '#core/session/on-sign-out.ts'
import { samePersonCheck } from '#core/session/same-person.ts'
import { matchesNameQuery } from '#lib/text-search.ts'
import { loadStateOf } from '#ui/screen/use-loader.ts'
import { useNotNewest } from '#ui/status/NotNewest.tsx'
import { useLatest } from '#ui/use-latest.ts'
import { activeRead, clientsRead, endedRead, threadsRead } from '../assistant/reads.ts'
import type { ClientDetails } from './activity.ts'
import { discardFormerDrafts } from './clients.ts'
import { loadAllClientDetails } from './details.ts'
import { chatTimes, connectionTimes, formerClients } from './order.ts'
import { type KnownTimes, useClientPlaces } from './use-places.ts'

type DetailsById = ReadonlyMap<string, ClientDetails>

const NONE: never[] = []

const LOADING = { status: 'loading' } as const

const NO_DETAILS: DetailsById = new Map()

/** What the last showing of the list knew of the clients, however early it was left. */
let lastDetails = NO_DETAILS
onSignOut('stores', () => {
  lastDetails = NO_DETAILS
})

/** The lists are read anew with every showing; what the last one brought stands meanwhile. */
const NOW = { staleTime: 0, retry: false, refetchOnWindowFocus: false } as const

function afterDrawing(work: () => void): void {
  if (typeof requestIdleCallback === 'function') requestIdleCallback(work, { timeout: 500 })
  else setTimeout(work)
}

/** The client list as it is searched and ordered. A read that fails leaves what the last one brought. */
export function useClients(query: string) {
  const list = useQuery({ ...clientsRead, ...NOW })
  const threadsList = useQuery({ ...threadsRead, ...NOW })
  const activeList = useQuery({ ...activeRead, ...NOW })
  const endedList = useQuery({ ...endedRead, ...NOW })
  const clients = list.data ?? NONE
  const threads = threadsList.data ?? NONE
  const active = activeList.data ?? NONE
  const ended = endedList.data ?? NONE

  const [details, setDetails] = useState(lastDetails)

  const hasThreads = !threadsList.isPending
  const hasActive = activeList.data !== undefined
  const times = useMemo(
    (): KnownTimes => ({
      recordedAt: new Map([...details].map(([id, { latest }]) => [id, latest?.at ?? null])),
      chatAt: chatTimes(threads),
      connectedAt: connectionTimes(active),
      knows(order, id) {
        if (order === 'activity') return hasThreads && details.has(id)
        return order === 'name' || hasActive
      },
    }),
    [details, threads, active, hasThreads, hasActive],
  )
  const { opening, order, chooseOrder } = useClientPlaces(clients, times)

  const rows = opening?.rows ?? NONE
  const shown = useMemo(
    () => rows.filter(({ displayName }) => matchesNameQuery(query, displayName)),
    [rows, query],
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
    // Sending for the details and reading them would compete with the rows, and with the first search.
    afterDrawing(() =>
      loadAllClientDetails(clients, {
        shown: () => latest.current.shown,
        isKnown: (id) => known.has(id),
        isWanted,
        onDetails(id, read) {
          lastDetails = new Map(known.set(id, read))
          setDetails(lastDetails)
        },
      }),
    )
    return () => {
      isNewest = false
    }
  }, [clients, isFetching, dataUpdatedAt, latest])

  const state = loadStateOf(list)
  useNotNewest(list.isRefetchError)
  return {
    state: clients.length > 0 && !opening ? LOADING : state,
    order,
    chooseOrder,
    canSearch: opening?.canSearch === true,
    shown,
    details,
    former,
    retry() {
      for (const read of [list, threadsList, activeList, endedList]) void read.refetch()
    },
  }
}
